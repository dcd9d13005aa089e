#include "game/multiplayer/party/PartyUI.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"
#include "game/ui/CustomColor.h"

using GameInformation::Member;

FIELDS(PartyUI, Component, membersParent, cooperativeButton, otherPlayerClickButtonGroup, myClickButtonGroup,
       mandateButtonObject, kickButtonObject)
CALLS(PartyUI, OnMemberButtonClick, OnCooperativeButtonClick, OnMandateButtonClick, OnKickButtonClick,
      OnInfoButtonClick, OnLeaveButtonClick)
FIELDS(PartyForestUI, Component)

static PartyManager& Party() { return PartyManager::Instance(); }

// --- In the village

static auto& MemberBars() {
    static auto& bars = *new List<Ref<PartyUI>>;
    return bars;
}
static const bool follows = [] {
    PartyManager::onPartyChanged.push_back([] {
        for (auto& bar : MemberBars())
            if (bar) bar->SetMember();
    });
    return true;
}();

void PartyUI::OnCreated() {
    std::erase_if(MemberBars(), [](auto& bar) { return !bar; });
    MemberBars().Add(this);
    SetMember();
    Party().RenewalPartyData();  // a player who has restarted the game may still be in a party
}

static void DrawMember(Node& button, const Member& member, bool leads) {
    auto name = button.Find("name")->Get<Text>();
    name->text = member.name;
    name->color = member.name == GameInformation::FinalUsername ? CustomColor::orange : White;
    button.Find("lv")->Get<Text>()->text = Localization::Level(member.level);
    button.Find("newcomer")->SetActive(member.isNewbie);
    button.Find("leader")->SetActive(leads);
}

void PartyUI::SetMember() {
    const auto& party = Party().myParty;
    const bool isForTemple = party && party->partyDungeonType == PartyData::cooperative;
    cooperativeButton->SetActive(isForTemple);  // one button for all members
    membersParent->SetActive(party && !isForTemple);
    for (int i = 0; party && i < membersParent->ChildCount(); i++) {
        Ref<Node> button = membersParent->Child(i);
        const bool isTaken = i < party->members.Count();
        button->SetActive(isTaken);
        if (isTaken) DrawMember(*button, party->members[i], party->members[i].name == party->master);
    }
    Select(nobody);
}

void PartyUI::Select(int memberIndex) {
    curClickUser = memberIndex;
    const auto& party = Party().myParty;
    const bool isAnybody = memberIndex != nobody;
    const bool isForAll = cooperativeButton->IsActiveIgnoringParents();  // a single button, which counts as the own
    const bool isOwn =
        party && isAnybody && (isForAll || party->members[memberIndex].name == GameInformation::FinalUsername);
    for (int at = 0; at < membersParent->ChildCount(); at++)
        membersParent->Child(at)->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", at == memberIndex ? "button_Selected" : "window_GrayEdge");
    myClickButtonGroup->SetActive(isAnybody && isOwn);
    otherPlayerClickButtonGroup->SetActive(isAnybody && !isOwn);
    mandateButtonObject->SetActive(PartyManager::IsLeader());
    kickButtonObject->SetActive(PartyManager::IsLeader());
}

void PartyUI::OnMemberButtonClick(int memberIndex) {
    SoundManager::PlayButtonTapSFX();
    if (memberIndex >= Party().Members().Count()) return;
    const bool wasSelected = memberIndex == curClickUser;
    Select(wasSelected ? nobody : memberIndex);
}

std::string PartyUI::TakeSelected() {
    SoundManager::PlayButtonTapSFX();
    const auto& party = Party().myParty;
    std::string name = party && curClickUser != nobody ? party->members[curClickUser].name : "";
    Select(nobody);
    return name;
}
void PartyUI::OnMandateButtonClick() { Party().EmitMandate(TakeSelected()); }
void PartyUI::OnKickButtonClick() { Party().EmitKickMember(TakeSelected()); }
void PartyUI::OnLeaveButtonClick() {
    TakeSelected();
    Party().EmitLeaveParty();
}
void PartyUI::OnInfoButtonClick() {
    std::string name = TakeSelected();
    for (auto& member : Party().Members())
        if (member.name == name)
            LobbyPlayerScreen::ViewInfo({std::to_string(member.id), std::to_string(member.gender), name});
}

// --- In a stage

void PartyForestUI::ChangeData(int id, double HP, float MP) {
    auto member = m_DicPartyData.find(id);
    if (member == m_DicPartyData.end()) return;
    member->second.currentHP = std::max(HP, 0.);
    member->second.currentMP = std::max(MP, 0.f);
}
static bool HasMemberDied() {
    auto& all = PartyForestUI::m_DicPartyData;
    return std::any_of(all.begin(), all.end(), [](auto& member) { return member.second.currentHP < 1; });
}
static const bool memberHooksRegistered = [] {
    PhotonNetworkMovement_Forest::onMemberStatusReceived = PartyForestUI::ChangeData;
    PartyLink::anyMemberDied = HasMemberDied;
    return true;
}();

void PartyForestUI::OnCreated() { Draw(); }

void PartyForestUI::OnFrame() {
    if (GameInformation::forestType == GameInformation::ForestType::TEMPLE) return;
    secondsUntilRefresh -= Time::unscaledDelta;
    if (secondsUntilRefresh > 0) return;
    constexpr float secondsBetweenRefreshes = .2f;
    secondsUntilRefresh = secondsBetweenRefreshes;
    UpdateMembers();
    Draw();
}

// Returns false until the player's game has told them.
static bool HasStats(const RoomPlayer& player) {
    return FindProp(player.props, "PlayerID") && FindProp(player.props, "MaxHP") && FindProp(player.props, "MaxMP");
}

static PartyForestUI::ForestPartyMemberData ReadMember(const RoomPlayer& player) {
    const double maxHp = std::max(GetPropAs<double>(player.props, "MaxHP"), 1.);
    const float maxMp = std::max(GetPropAs<float>(player.props, "MaxMP"), 1.f);
    return {.Name = player.name,
            .Level = GetPropAs<int>(player.props, "PlayerLevel"),
            .newcomer = GetPropAs<bool>(player.props, "IsNewbie"),
            .currentHP = maxHp,
            .MaxHP = maxHp,
            .currentMP = maxMp,
            .MaxMP = maxMp};
}

// Lists the members in this room. Their present health and mana come from `ChangeData`; until then both are full.
void PartyForestUI::UpdateMembers() {
    std::map<int, ForestPartyMemberData> membersHere;
    for (auto& player : RoomClient::Game().Others()) {
        const bool isMember = std::ranges::count(Party().Members(), player.name, &Member::name) > 0;
        if (!isMember || !HasStats(player)) continue;
        const int id = GetPropAs<int>(player.props, "PlayerID");
        ForestPartyMemberData member = ReadMember(player);
        if (auto before = m_DicPartyData.find(id); before != m_DicPartyData.end()) {
            member.currentHP = before->second.currentHP;
            member.currentMP = before->second.currentMP;
        }
        membersHere[id] = std::move(member);
    }
    m_DicPartyData = std::move(membersHere);
}

static void DrawBar(Node& row, const std::string& name, double now, double max) {
    using GameFormulas::DetailWindowDamageViewType;
    row.Find(name + "Back/" + name)->Get<Image>()->SetFillAmount(float(now / max));
    row.Find(name + "Back/Value")->Get<Text>()->text =
        DetailWindowDamageViewType(now) + "/" + DetailWindowDamageViewType(max);
}

// Whether the member's line is interrupted, and not the own one. Without a name: that of any other player.
static bool IsMemberInterrupted(const std::string& name = {}) {
    const bool isOwnLine = RoomClient::Game().IsOrWasJustSilent();  // then all others only seem to be gone
    if (isOwnLine) return false;
    auto isSilent = [&](auto& player) {
        const bool isMeant = name.empty() || player->playerName == name;
        return isMeant && !player->IsOwnerConnected();
    };
    return std::ranges::any_of(Node::FindComponents<PhotonNetworkMovement_Forest>(), isSilent);
}
static const bool interruptionHookRegistered = [] {
    ForestHUDScreen::isFriendInterrupted = [] { return IsMemberInterrupted(); };
    return true;
}();

void PartyForestUI::Draw() {  // in the order of the party's members
    for (int i = 0; i < node->ChildCount(); i++) node->Child(i)->SetActive(false);
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->isIncreaseExp) return;  // the results lie over it
    int rows = 0;
    for (auto& member : Party().Members()) {
        auto here = m_DicPartyData.find(member.id);
        if (here == m_DicPartyData.end() || rows == node->ChildCount()) continue;
        const ForestPartyMemberData& data = here->second;
        Ref<Node> row = node->Child(rows);
        rows++;
        row->SetActive(true);
        row->Find("Name")->Get<Text>()->text = data.Name;
        row->Find("Level")->Get<Text>()->text = std::to_string(data.Level);
        row->Find("newcomer")->SetActive(data.newcomer);
        DrawBar(*row, "HP", data.currentHP, data.MaxHP);
        DrawBar(*row, "MP", data.currentMP, data.MaxMP);
        if (IsMemberInterrupted(data.Name))
            row->Find("HPBack/Value")->Get<Text>()->text = Localization::Localize("Connecting...");
    }
}
