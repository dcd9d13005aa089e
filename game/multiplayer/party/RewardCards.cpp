#include "game/multiplayer/party/RewardCards.h"

#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/DropSystemScreen.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/multiplayer/party/PartyManager.h"

FIELDS(RewardCards, Component)
CALLS(RewardCards, OnCardClick)

RewardCards& RewardCards::On(DropSystemScreen& results) {
    if (!open) Templates::Find("PartyRewardCards")->Copy(results.node);
    return *open;
}

static Ref<Text> TextOf(Node& cards, int place, const char* name) {
    return cards.Child(place)->Find(name)->Get<Text>();
}

void RewardCards::Show(const JSONNode& itemList) {
    for (int i = 0; i < node->ChildCount(); i++) {
        node->Child(i)->SetActive(i < itemList.Count());
        if (i >= itemList.Count()) continue;
        JSONNode names = itemList[i]["equipmentName"];
        int own = names.Count() > 1 ? GameInformation::CharacterPlayer : 0;
        TextOf(*node, i, "what")->text = Localization::Localize(names[own].AsText());
        TextOf(*node, i, "count")->text = "x" + std::to_string(itemList[i]["count"].AsInt());
        SelectCard(i, "");
    }
}

void RewardCards::SelectCard(int place, const std::string& owner) {
    if (place >= 0 && place < node->ChildCount()) TextOf(*node, place, "owner")->text = owner;
}

void RewardCards::OnCardClick(int place) { PartyManager::Instance().EmitCooperativeChoiceReward(place + 1); }
