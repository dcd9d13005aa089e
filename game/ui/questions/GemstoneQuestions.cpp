// Sockets of a weapon or armour piece: setting a gem in, taking it out, making it better, opening one more.
#include "engine/data/Json.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/items/inventory/ItemRecords.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using Question = DynamicYesNoConfirmationScreen;

// The server's answer closes the question.
static const bool answered[] = {
    Question::Yes(&Question::isAddGemstone,
                  [](Question& question) {
                      CoroutineHandler::Instance()->RunCoroutine(ServerFunction::gemStone().Insert_Gemstone(
                          question.addGemStoneIndex, question.addGemStoneItemID, question.addGemStoneFragmentID, {}));
                  }),
    Question::Yes(
        &Question::isUpgradeGemstone,
        [](Question&) { CoroutineHandler::Instance()->RunCoroutine(ServerFunction::gemStone().Upgrade_Gemstone()); }),
    Question::Yes(&Question::isRemoveGemstone,
                  [](Question& question) {
                      question.StartTask(
                          ServerFunction::gemStone().Remove_Gemstone(question.gemStoneID, question.gemStoneIndex));
                  }),
    Question::Yes(&Question::isUnlockGemstone,
                  [](Question& question) { question.StartTask(ServerFunction::gemStone().Unlock_GemstoneSlot()); })};

static void Fill(EquipmentItem& item, const JSONNode& data) {
    constexpr int criticalRate = 2, hitRate = 3;
    int number = data["EquipmentSlot"].AsInt(), kind = data["GemBonusType"].AsInt();
    float value = data["GemBonusValue"].AsFloat();
    if (number >= 1 && number <= int(item.sockets.size())) {
        GemstoneSocket& socket = item.sockets[std::size_t(number - 1)];
        socket.gemstoneName = data["GemName"].AsText(), socket.gemstoneID = data["GemItemId"].AsInt();
        socket.gemstoneAttrbID = kind, socket.gemstoneAttrbStat = value;
        socket.gemstoneUpgradeValue = data["Upgrade"].AsInt();
        socket.gemstoneStatus = ServerFunction::fullSlot;
    }
    if (kind == hitRate) item.hitRate = value;
    if (kind == criticalRate && item.equipType == EquipmentItem::EquipmentType::Weapon)
        static_cast<WeaponItem&>(item).critRate = value;
}

void Question::GemStoneDataSetting(const JSONNode& data, EquipmentItem& item, GemProcess process) {
    bool weapon = item.equipType == EquipmentItem::EquipmentType::Weapon;
    int open = data["OpenGemSlot"].AsInt();
    if (data.HasKey("OpenGemSlot") && (weapon || process == GemProcess::Open)) item.currentGemstoneSlot = open;
    int sockets = int(item.sockets.size());
    if (process == GemProcess::Insert || process == GemProcess::Upgrade)
        Fill(item, data);
    else if (process == GemProcess::Open && open >= 1 && open <= sockets)
        item.sockets[std::size_t(open - 1)].gemstoneStatus = ServerFunction::openSlot;
    else if (process == GemProcess::Remove && gemStoneIndex >= 0 && gemStoneIndex < sockets) {
        GemstoneSocket& socket = item.sockets[std::size_t(gemStoneIndex)];
        socket.gemstoneName.clear(), socket.gemstoneStatus = ServerFunction::openSlot;
        socket.gemstoneID = socket.gemstoneAttrbID = socket.gemstoneUpgradeValue = 0, socket.gemstoneAttrbStat = 0;
    }
    if (data.HasKey("CharacterStat")) GameStatsInfo::UpdateStatsInfo(data["CharacterStat"]);
}
