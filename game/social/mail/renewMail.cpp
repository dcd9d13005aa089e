#include "game/social/mail/renewMail.h"

#include "engine/device/Device.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Companions.h"
#include "game/net/ErrorCodes.h"

static const bool requestsRegistered = ServerFunction::RegisterArea<Mail_Instance, Mail_Instance>();

static const std::map<int, std::string> words{{Mail_Instance::gone, "This is the mail I've already received."}};

static FormFields About(int id, int type) {
    const std::string& address = GameInformation::EmailAdress;
    return {{"mail_id", std::to_string(id)},
            {"mail_type", std::to_string(type)},
            {"DeviceModel", Device::Model()},
            {"operatingSystem", Device::System()},
            {"Email", address.empty() ? "null" : address}};
}

static void ReportGainedDiamonds(int before) {  // for the statistics
    if (int gained = GameInformation::PlayerGem() - before; gained > 0) FirebaseAnalyticsManager::EarnDia(gained);
}

TaskOf<Answer> Mail_Instance::LoadMail(bool ofAccount) {
    return Ask({.script = ofAccount ? "Mail/account_mail_list" : "Mail/renew_Mail_with_MartketItem",
                .root = ofAccount ? "account_mail_list" : "withMarketItem",
                .take = [ofAccount](const JSONNode& data) { Mailbox::Of(ofAccount).Read(data); }});
}

// Reads which companion a scroll has summoned, because the server chooses it.
static void ReadSummonedCompanion(Mail& mail, const JSONNode& data) {
    for (auto& reward : mail.rewards) {
        if (reward.name != "Companion 3 To 4 Summons" || !data.HasKey("ItemName")) continue;
        reward.kind = ItemSlot::Companion;
        reward.name = data["ItemName"].AsText();
        for (auto& companion : GameDictionary::companionInfoList)
            if (companion.Companion_Name == reward.name) reward.stars = companion.Companion_Grade_ID;
    }
}

// The server can also refuse with a negative number in the field "Result". It becomes the answer's code.
static void CheckResult(Answer& answer) {
    const int result = answer ? answer.data["Result"].AsInt() : 0;
    if (result >= 0) return;
    if (result == Mail_Instance::gone)
        ServerFunction::Error::MailOverlap();
    else
        ErrorCodes::ErrorString(result);  // tells the player why
    answer.code = result;
}

TaskOf<Answer> Mail_Instance::MailReceive(Shared<Mail> mail) {
    constexpr int costumesFull = int(eError::CostumInventoryFull);
    const int diamondsBefore = GameInformation::PlayerGem();
    Answer answer =
        co_await Ask({.script = mail->ofAccount ? "Mail/account_mail_reward" : "Mail/renew_Claim_Mail_Reward",
                      .root = mail->ofAccount ? "accountReward" : "mailReward",
                      .form = About(mail->mailID, mail->mailType),
                      .bags = mail->Bags(),
                      .words = words,
                      .failedAttemptCodes = {costumesFull},
                      .take = [mail](const JSONNode& data) { ReadSummonedCompanion(*mail, data); }});
    ReportGainedDiamonds(diamondsBefore);
    if (answer.code == costumesFull)
        ServerFunction::Error::InventoryItemFull(ServerFunction::Error::InventoryType::Costume);
    CheckResult(answer);
    co_return answer;
}

TaskOf<Answer> Mail_Instance::AllMailReceive(bool ofAccount) {
    const int diamondsBefore = GameInformation::PlayerGem();
    int bags = 0;
    for (auto& mail : Mailbox::Of(ofAccount).mails) bags |= mail->Bags();
    Answer answer =
        co_await Ask({.script = ofAccount ? "Mail/account_mail_all_reward" : "Mail/renew_Claim_Get_AllReward",
                      .root = ofAccount ? "accountAllReward" : "getAllReward",
                      .bags = bags,
                      .words = words});
    ReportGainedDiamonds(diamondsBefore);
    co_return answer;
}

TaskOf<Answer> Mail_Instance::DeleteMail(int mailID) {
    return Ask({.script = "Mail/renew_Character_RemoveMail",
                .root = "",
                .form = {{"mail_id", std::to_string(mailID)}},
                .words = words});
}
TaskOf<Answer> Mail_Instance::OpenMail(int char_mailID, int mail_type) {
    return Ask({.script = "Mail/renew_Character_OpenMail",
                .root = "openMail",
                .form = About(char_mailID, mail_type),
                .quiet = true,
                .words = words,
                .mayBeMissing = true});
}
