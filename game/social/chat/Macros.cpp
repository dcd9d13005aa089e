#include "game/social/chat/Macros.h"

#include "engine/core/ClassInfo.h"
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Input.h"
#include "game/core/records/BuildData.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/UIScreenManager.h"

RECORD(ChatingMacroGroup, LobbyMacro, BattleMacro)
FIELDS(MacroSettingPanel, ActiveScreen, macroCantents, coolTimeDim, images, MacroErrorPopUp)
CALLS(MacroSettingPanel, OutputMacroButtonClick, OnMacroButtonClick, OnChangeMacroGroup, OnOffErrorPopup)

static constexpr std::string_view key = "macro_string1";

static ChatingMacroGroup DefaultMessages() {
    using enum BuildData::LocateType;
    switch (BuildData::Instance().locate) {
        case Korea:
            return {{"안녕하세요!", "반갑습니다~", "감사합니다~", "안녕히 가세요~"},
                    {"조심해요!", "조금만 더 힘을 내요!", "최고에요!", "같이 가요!"}};
        case Thailand:
            return {{"สวัสดี~", "ยินดีที่ได้รู้จัก~", "ขอบคุณนะ~", "บ๊ายบาย~"}, {"ระวัง!", "สู้ๆนะ!", "สุดยอดเลย!", "ไปด้วยกันเถอะ!"}};
        case Vietnam:
        case Vietnam2:
            return {{"Hello!", "Nice to meet You~", "Thank YOu~", "Good Bye~"},
                    {"Watch Out!", "Cheer Up!", "Great!", "Wait!"}};
        case Taiwan:
            return {{"你好～", "很高興見到你～", "謝謝～", "再見～"},
                    {"小心！", "再加把勁！", "最棒了！", "一起走吧！"}};
        default:
            break;
    }
    ChatingMacroGroup messages{
        {"Hello!", "Help, I need party in dungeon.", "Good game everyone!", "I'm not available right now."},
        {"Hello!", "Hi, Nice to meet you!", "Thank you!", "Bye Bye!!"}};
    for (auto* group : {&messages.LobbyMacro, &messages.BattleMacro})
        for (auto& text : *group) text = Localization::Localize(text);
    return messages;
}

static ChatingMacroGroup ReadMessages() {
    auto stored = CustomUtility::Load<ChatingMacroGroup>(key);
    const bool isWhole =
        stored && stored->LobbyMacro.Count() == MacroString::count && stored->BattleMacro.Count() == MacroString::count;
    return isWhole ? *stored : DefaultMessages();
}
ChatingMacroGroup& MacroString::ChatingMacro() {
    static auto& groups = *new ChatingMacroGroup(ReadMessages());
    return groups;
}
void MacroString::Save() { CustomUtility::Save(key, ChatingMacro()); }

static double until = 0;
float MacroString::Left() { return float(std::clamp((until - Time::RealSecondsSinceStart()) / coolTime, 0., 1.)); }

void MacroString::Say(int number) {
    const std::string& words = AtHand()[number];
    if (words.empty() || Left() > 0) return;
    if (ChatUI::Instance().Say(ChatUI::DefaultTab(), words)) until = Time::RealSecondsSinceStart() + coolTime;
}

// --- The panel

void MacroSettingPanel::Show() {
    ActiveScreen::Show();
    MacroErrorPopUp->SetActive(false);
    UpdateText();
}

void MacroSettingPanel::UpdateText() {
    for (int i = 0; i < macroCantents.Count(); i++) macroCantents[i]->text = MacroString::AtHand()[i];
    for (int i = 0; i < images.Count(); i++)
        images[i]->sprite = Sprites::Find("renewuiresource", i == MacroString::status ? "button_Selected" : "tab");
}

void MacroSettingPanel::OnChangeMacroGroup(bool lobby) {
    SoundManager::PlayButtonTapSFX();
    MacroString::status = lobby ? MacroString::LOBBY : MacroString::BATTLE;
    UpdateText();
}

void MacroSettingPanel::OutputMacroButtonClick(int number) {
    SoundManager::PlayButtonTapSFX();
    MacroString::Say(number);
    OnBack();
}
void MacroSettingPanel::OnBack() {
    bool leadsBack = chattingOn;
    ActiveScreen::OnBack();
    if (auto chat = ChatContent::Get(); chat && leadsBack) chat->Enlarge();
}

void MacroSettingPanel::OnDestroyed() {  // however the panel was closed, the chat line shows its usual tab again
    ActiveScreen::OnDestroyed();
    if (auto chat = ChatContent::Get(); chat && chat->eChatingState == ChatContent::BasicLine) chat->Close();
}

void MacroSettingPanel::OnMacroButtonClick(int number) {
    SoundManager::PlayButtonTapSFX();
    editedMacroIndex = number;
    keyboard = TextPrompt::Open(MacroString::AtHand()[number]);
}
void MacroSettingPanel::OnOffErrorPopup() { MacroErrorPopUp->SetActive(false); }

static int CountLetters(const std::string& text) {
    int letters = 0;
    for (std::size_t at = 0; at < text.size(); letters++) NextLetter(text, at);
    return letters;
}

void MacroSettingPanel::OnFrame() {
    for (auto& dim : coolTimeDim) dim->SetFillAmount(MacroString::Left());
    if (!keyboard || keyboard->IsOpen()) return;
    auto written = std::exchange(keyboard, nullptr);
    constexpr int uncut = 1000;  // what is too long is refused
    std::string text = ToCleanSingleLine(written->text, uncut);
    if (written->cancelled || text.empty()) return;
    if (CountLetters(text) > MacroString::maxLetters) return MacroErrorPopUp->SetActive(true);
    MacroString::AtHand()[editedMacroIndex] = text;
    MacroString::Save();
    UpdateText();
}
