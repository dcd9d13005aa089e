#include "game/net/Ask.h"

#include <deque>

#include "engine/data/Digest.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/net/AskedBags.h"
#include "game/net/ErrorCodes.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

// --- What many answers carry

static auto& Readers() {
    static auto& readers = *new std::multimap<std::string, AnswerParts::Reader, std::less<>>;
    return readers;
}
bool AnswerParts::Add(const char* name, Reader reader) { return Readers().emplace(name, reader), true; }

// Scripts call the purse by many names; only one whole number is a balance.
static void ReadBalance(std::string name, const JSONNode& value) {
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char letter) { return char(std::tolower(letter)); });
    if (name.starts_with("player")) name.erase(0, name.find_first_not_of('_', 6));
    auto is = [&](std::initializer_list<const char*> names) {
        return std::find(names.begin(), names.end(), name) != names.end();
    };
    bool gold = name == "gold", gems = is({"dia", "gem", "gems", "diamond", "diamonds"}),
         stamina = is({"stamina", "sta"});
    if (!gold && !gems && !stamina) return;
    std::string number = value.AsText();
    if (number.empty() || number.find_first_not_of("0123456789") != number.npos) return;
    if (gold) GameInformation::SetPlayerGold(value.AsLong());
    if (gems) GameInformation::SetPlayerGem(value.AsInt());
    if (stamina) {
        GameInformation::PlayerStamina = value.AsInt();
        if (GameInformation::GoldRenewal) GameInformation::GoldRenewal();
    }
}

void AnswerParts::Read(const JSONNode& answer) {
    if (answer.kind() != JSONNode::Kind::Object) return;
    for (int i = 0; i < answer.Count(); i++) {
        ReadBalance(std::string(answer.Key(i)), answer[i]);
        auto [first, last] = Readers().equal_range(answer.Key(i));
        for (auto reader = first; reader != last; ++reader)
            Guard(reader->first, [&] { reader->second(answer[i], answer); });
    }
}

ANSWER_PART(CharacterStat) { GameStatsInfo::UpdateStatsInfo(part); }

// --- Asking

struct Asked {
    Request request;
    Answer answer;
    bool done = false;
};
static std::deque<std::shared_ptr<Asked>> waiting;  // the first is under way
static TaskHandle work;

static void TellWhy(int code, const std::map<int, std::string>& words) {
    if (auto own = words.find(code); own != words.end())
        ServerFunction::Error::normalError(own->second);
    else if (code == int(eError::GoldLack))
        ServerFunction::Error::GoldErrorPopup();
    else if (code == int(eError::GemLack))
        ServerFunction::Error::DiamondErrorPopup();
    else if (auto other = words.find(Request::anyOther); other != words.end())
        ServerFunction::Error::normalError(other->second);
    else
        ErrorCodes::ErrorString(code);
}

static bool IsSpoilt(const Answer& answer) { return answer.code == 0 && answer.data.IsMissing(); }
static void Take(Asked& asked, const std::string& text) {
    const Request& request = asked.request;
    AskedBags::changed(request.bags);  // also when it was refused: they may be why
    JSONNode data;
    int code = 0;
    bool readable = false;
    Guard(request.script, [&] {
        data = JSONNode::Parse(text);
        data = request.root ? data[request.root] : data[0];
        code = data["retCode"].AsInt();
        readable = data.HasKey("retCode");
        if (!readable && request.codeless && !data.IsMissing()) readable = true, code = 1;
    });
    if (!readable) return void(asked.answer.code = 0);
    asked.answer = {code, data};
    AnswerParts::Read(data);
    if (code < 1 && !request.failures.Contains(code))
        TellWhy(code, request.words);
    else if (request.take)
        Guard(request.script, [&] { request.take(data); });
}

static Task TellThatItTakesLong(std::shared_ptr<Asked> asked) {  // a panel at work takes no taps
    co_await RealSeconds(1);
    if (!asked->done && UIScreenManager::working) UIScreenManager::Instance()->ShowLoadingScreen(2);
}

static Task Do(std::shared_ptr<Asked> asked) {
    const Request& request = asked->request;
    FormFields form = request.form;
    form.insert(form.begin(), {"uuid", GameInformation::userUniqueID});
    form.push_back({"request", RandomHex(16)});
    TaskHandle late;
    if (request.quiet)
        late = CoroutineHandler::Instance()->RunCoroutine(TellThatItTakesLong(asked));
    else
        UIScreenManager::Instance()->ShowLoadingScreen(2);
    for (int tries = 0; tries == 0 || (tries == 1 && IsSpoilt(asked->answer)); tries++) {  // it is repeated, not done
        asked->answer = {};
        co_await WWWUtility::Run(
            WWWUtility::Url(request.script), form, [asked](const std::string& text) { Take(*asked, text); }, true);
    }
    if (IsSpoilt(asked->answer)) TellWhy(0, {});
    co_await AskedBags::load(request.bags);
    late.Stop();
    if (request.quiet) UIScreenManager::Instance()->BackLoadingScreen(2);
}

static Task Work() {
    while (!waiting.empty()) {
        auto asked = waiting.front();
        try {
            co_await Do(asked);
        } catch (const std::exception& failure) {
            LogError(std::string(asked->request.script) + ": " + failure.what());
        }
        asked->done = true;
        if (!waiting.empty() && waiting.front() == asked) waiting.pop_front();
        UIScreenManager::Redraw();
    }
}

TaskOf<Answer> Ask(Request request) {
    auto asked = std::make_shared<Asked>(std::move(request));
    if (!work.Running()) waiting.clear();
    waiting.push_back(asked);
    if (!work.Running())
        work = CoroutineHandler::Instance()->RunCoroutine(Work());
    else if (!asked->request.quiet)
        UIScreenManager::Instance()->ShowLoadingScreen(2);  // though another, quiet one is under way
    co_await Until([asked] { return asked->done; });
    co_return asked->answer;
}

void ForgetAsked() {
    work.Stop();
    for (auto& asked : std::exchange(waiting, {})) asked->done = true;
}
