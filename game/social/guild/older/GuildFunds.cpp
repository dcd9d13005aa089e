// The older guild's gold: given to it, or shared by all members.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/net/OlderRequest.h"
#include "game/social/guild/older/GuildScreen.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;
static constexpr auto Words = Localization::Localize;

FIELDS(GuildFundScreen, BenchScreen, m_GuildFundGoldText, shareText, moreText, amountField, isShare)
CALLS(GuildFundScreen, OnButtonClick)

std::int64_t GuildFundScreen::Amount() const {
    constexpr std::size_t digits = 9;
    auto& text = amountField->text;
    bool isNumber = !text.empty() && text.size() <= digits && text.find_first_not_of("0123456789") == text.npos;
    return isNumber ? ParseInt(text) : 0;
}
std::int64_t GuildFundScreen::MaxAmount() const { return isShare ? GuildScreenController::guild.gold : PlayerGold(); }
void GuildFundScreen::Redraw() {
    auto& guild = GuildScreenController::guild;
    auto gold = [](std::int64_t amount) { return Format(Words("{0} gold"), ToText(amount, "#,##0")); };
    m_GuildFundGoldText->text = gold(guild.gold);
    shareText->text = isShare ? Format(Words("{0} people"), guild.people) : gold(PlayerGold());
}
void GuildFundScreen::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    if (!isShare) StartTask(LoadFundData());
}
Task GuildFundScreen::LoadFundData() {
    Answer answer = co_await ServerFunction::Guild().LoadFundData();
    if (!answer) co_return;
    m_MyAllDonatedGold = answer.data["Donate_Gold"].AsLong();
    m_ActivityFeeGold = answer.data["Divide_Gold"].AsLong();
}
void GuildFundScreen::OnFrame() {
    auto gold = [](std::int64_t amount) { return ToText(amount, "#,##0"); };
    int people = std::max(GuildScreenController::guild.people, 1);
    if (Amount() > MaxAmount()) amountField->SetText(std::to_string(MaxAmount()));
    moreText->text = isShare ? Format(Words("Each member gets {0} gold."), gold(Amount() / people))
                             : Format(Words("You've given the guild {0} gold, and got {1} gold back."),
                                      gold(m_MyAllDonatedGold), gold(m_ActivityFeeGold));
}
void GuildFundScreen::OnButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto& guild = GuildScreenController::guild;
    std::int64_t amount = Amount();
    if (amount < 1) return;
    if (amount > MaxAmount())
        return void(
            DynamicErrorScreen::Say(isShare ? "There is not enough guild funds." : "There is not enough gold."));
    if (isShare && !GuildAuthority::IsItPossible(GuildAuthority::PublicSign_up, GuildPoition)) return;
    StartTask(Work(isShare ? Share(amount / std::max(guild.people, 1)) : Donate(amount)));
}
Task GuildFundScreen::Donate(std::int64_t amount) {
    if (!co_await ServerFunction::Guild().DonatePHP(amount)) co_return;
    GuildScreenController::guild.gold += amount;
    m_MyAllDonatedGold += amount;
    amountField->SetText("");
    DynamicErrorScreen::Say("Donation succeeded.");
}

// Shares the guild's gold. The server answers this request with only a code, not with JSON.
Task GuildFundScreen::Share(std::int64_t each) {
    static const std::map<std::string, const char*> words{{"0", "I have successfully distributed the guild funds."},
                                                          {"3", "There is not enough guild funds."},
                                                          {"4", "You do not have access to the feature."},
                                                          {"-1", "Error"}};
    auto& guild = GuildScreenController::guild;
    std::int64_t all = each * guild.people;
    auto code = std::make_shared<std::string>();
    Connecting covers;
    co_await OlderRequest::Post("Guild/PublicGold/Divide_Guild_Gold",
                                {{"guild_Name", GuildNames},
                                 {"guild_Gold", std::to_string(guild.gold - all)},
                                 {"target_Gold", std::to_string(each)},
                                 {"target_PlayerCount", std::to_string(guild.people)}},
                                [code](const std::string& answer) { *code = answer; });
    if (*code == "0") {
        guild.gold -= all;
        SetPlayerGold(PlayerGold() + each);
        amountField->SetText("");
    }
    if (auto told = words.find(*code); told != words.end()) DynamicErrorScreen::Say(told->second);
}
