#include "game/modes/arena/ArenaMatchingScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/figure/Outfit.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/ArenaUIManager.h"
#include "game/net/LineWords.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Data = ArenaStaticData;
using Lobby = PhotonNetworkMovement_ArenaLobby;

FIELDS(ArenaMatchingScreen, ActiveScreen, headTxt, processText, myName, myLevel, enemyName, enemyLevel, myFace,
       enemyFace, myTeamList, enemyTeamList, BackPanel)
CALLS(ArenaMatchingScreen, OnClickBackButton)
FIELDS(PhotonNetworkMovement_ArenaLobby, Component)
OWNER_CALLS(PhotonNetworkMovement_ArenaLobby, ArenaMatchingDone, MatchingAI, SendingAIData, SendTeam, KickMatch,
            SetTeam, SendTeamInfo)

constexpr int team = 3;  // players on a side of a team fight
constexpr float secondsBetweenLooks = .3f;
// Set when players who had found each other had to part, because there were too few for a side. The panel says so once.
static bool hasGroupParted = false;
static std::string fieldRoom;  // the name of the fight's room; empty if this player fights alone
static RoomClient& Room() { return RoomClient::Game(); }
static int PlayersInRoom() { return int(Room().Players().size()); }

// --- Drawing the panel

static Sprite Face(int gender) { return Sprites::Find("arenabundle", gender ? "bigFemale" : "bigMale"); }

void ArenaMatchingScreen::OnFirstFrame() {
    ArenaHandler::ResetHandleData();
    Data::m_eTeam = eTeam::none;
    Data::posIndex = -1;
    Data::m_eMatchKind = Data::is3VS3     ? eMatchKind::is3vs3  // the last match may have changed it
                         : Data::is1cVS1c ? eMatchKind::is1vs1c
                                          : eMatchKind::is1vs1;
    headTxt->text = ArenaHandler::GetMatchString();
    enemyFace->node->SetActive(false);
    enemyFace->node->Parent()->Find("Unknown")->SetActive(true);
    myFace->sprite = Outfit::Own().Portrait();
    myName->text = GameInformation::FinalUsername;
    myLevel->text = Localization::Level(GameInformation::PlayerLevel);
    StartTask(MatchingStart());
    StartTask(SetProcessText());
}

Task ArenaMatchingScreen::SetProcessText() {
    for (std::size_t dots = 0;; dots = (dots + 1) % 4) {
        std::string players;  // " 2/3", then " 4/6"
        if (Data::is3VS3 && PlayersInRoom() > 1)
            players = Format(" {0}/{1}", PlayersInRoom(), PlayersInRoom() > team ? 2 * team : team);
        const std::string search = Localization::Localize("Matching") + std::string(dots, '.') + players;
        processText->text = LineWords(matchText.empty() ? search : matchText);
        co_await Seconds(.3);
    }
}

static void ShowTeam(Node& list, const std::array<std::string, team>& names, const Data::Team& levels) {
    list.SetActive(Data::is3VS3);
    for (int i = 0; i < team; i++) {
        list.Child(i)->Child(0)->Get<Text>()->text = names[i];
        list.Child(i)->Child(1)->Get<Text>()->text = Localization::Level(levels[i]);
    }
}
void ArenaMatchingScreen::ShowSides() {
    const bool isTeamFight = Data::is3VS3;
    SoundManager::PlaySFX("ArenaMatching");
    const bool isLeftAlone = hasGroupParted && Data::m_eMatchKind == eMatchKind::is3vs3_Solo;
    hasGroupParted = false;
    matchText =
        Localization::Localize(isLeftAlone ? "Not enough players for a team. You're on your own!" : "Matching Done");
    processText->text = matchText;
    enemyFace->sprite = Face(isTeamFight ? Data::arenaEnemyTeamChGen[0] : Data::arenaEnemyChGen);
    enemyName->text = isTeamFight ? Data::arenaEnemyTeamName[0] : Data::arenaEnemyName;
    enemyLevel->text = Localization::Level(isTeamFight ? Data::arenaEnemyTeamLevel[0] : Data::arenaEnemyLevel);
    enemyFace->node->SetActive(true);
    enemyFace->node->Parent()->Find("Unknown")->SetActive(false);
    ShowTeam(*myTeamList, Data::arenaAliasTeamName, Data::arenaAliasTeamLevel);
    ShowTeam(*enemyTeamList, Data::arenaEnemyTeamName, Data::arenaEnemyTeamLevel);
}

// --- Finding a room

// Whether this is the tutorial's fight, which no other player may join.
static bool IsGuidedFight() { return Data::useTutorialOpponent && Data::useTutorialOpponent(); }

// Returns a property of the room that is a text, or "" if it has none of this name.
static std::string TextProperty(const RoomEntry& room, const char* name) {
    const Value* value = FindProp(room.props, name);
    auto* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? *text : "";
}

static bool CanJoin(const RoomEntry& room, int maxPlayers) {
    constexpr int maxLevelDifference = 30;
    const bool hasFreePlace = room.players >= 1 && room.players < maxPlayers;
    const bool isOpen = TextProperty(room, "RoomEnable") == "True";
    const bool isSameKindOfMatch = TextProperty(room, "ArenaType") == ArenaHandler::GetRoomString();
    const int levelDifference = std::abs(ToIntOr0(TextProperty(room, "limitLevel")) - ArenaHandler::GetLevel());
    return hasFreePlace && isOpen && isSameKindOfMatch && levelDifference <= maxLevelDifference;
}

const RoomEntry* ArenaMatchingScreen::Search(const std::vector<RoomEntry>& rooms, int maxPlayers) {
    const RoomEntry* oldest = nullptr;
    DateTime oldestTime;
    for (auto& room : rooms) {
        if (!CanJoin(room, maxPlayers)) continue;
        DateTime creationTime = DateTime::UtcNow();  // counts if the room's time can't be read
        DateTime::TryParse(TextProperty(room, "CreateTime"), creationTime);
        const bool isOldest = !oldest || creationTime < oldestTime;
        if (!isOldest) continue;
        oldest = &room;
        oldestTime = creationTime;
    }
    return oldest;
}

static bool IsInLobby() { return Room().GetState() == RoomClient::State::Lobby; }

// Waits until the server has sent its list of rooms, but five seconds at most.
static Task WaitForRoomList() {
    constexpr int tries = 10;
    for (int i = 0; i < tries; i++) {
        if (IsInLobby() && Room().RoomList()) co_return;
        co_await Seconds(.5f);
    }
}

// Returns the name of a room to join, or nothing if none has appeared in time.
static TaskOf<std::optional<std::string>> LookForRoom() {
    // Two players who begin at once search for different lengths of time, so that one of them finds the other's room
    // before he makes his own.
    const float longestLook = Random(0.f, .9f);
    const double looksUntil = Time::RealSecondsSinceStart() + double(longestLook);
    std::optional<std::string> found;
    co_await Until([&found, looksUntil] {
        const RoomEntry* room = nullptr;
        if (Room().RoomList()) room = ArenaMatchingScreen::Search(*Room().RoomList(), ArenaHandler::GetMaxPlayer());
        if (room) found = room->name;
        return found || Time::RealSecondsSinceStart() >= looksUntil;
    });
    co_return found;
}

static void MakeRoom() {
    const bool isOpenToOthers = !IsGuidedFight();
    constexpr const char* anyName = "";
    Room().Create(anyName, {.limit = ArenaHandler::GetMaxPlayer(),
                            .props = {{"ArenaType", ArenaHandler::GetRoomString()},
                                      {"MasterRating", ArenaHandler::GetRating()},
                                      {"CreateTime", DateTime::UtcNow().ToString()},
                                      {"RoomEnable", std::string(isOpenToOthers ? "True" : "False")},
                                      {"limitLevel", std::to_string(ArenaHandler::GetLevel())}},
                            .lobbyProps = {"ArenaType", "MasterRating", "CreateTime", "RoomEnable", "limitLevel"}});
}

static Task WaitUntilJoined() {
    constexpr double longestJoining = 5;
    const double waitsUntil = Time::RealSecondsSinceStart() + longestJoining;
    co_await Until([waitsUntil] {
        const bool isJoining = Room().GetState() == RoomClient::State::Joining;
        return !isJoining || Time::RealSecondsSinceStart() > waitsUntil;
    });
}

Task ArenaMatchingScreen::Matching() {
    co_await WaitForRoomList();
    std::optional<std::string> found;
    if (!IsGuidedFight()) found = co_await LookForRoom();  // nobody else takes part in a guided fight
    if (!IsInLobby()) co_return;                           // not connected yet; `ArenaUIManager` connects again
    if (found)
        Room().Join(*found);
    else
        MakeRoom();
    co_await WaitUntilJoined();
}

void ArenaMatchingScreen::CloseRoom(bool closed) {
    BackPanel->SetActive(!closed);
    Room().SetRoomVisible(!closed);
    Room().SetRoomOpen(!closed);
    Room().SetRoomProps({{"RoomEnable", std::string(closed ? "False" : "True")}});
}

// --- Making the match

// Two players who have begun in the same instant have a room each. Both see the same one as the oldest: the player in
// it waits, and the other leaves his own room for it.
using OtherRoom = ArenaMatchingScreen::OtherRoom;
static OtherRoom FindOtherRoom() {
    if (PlayersInRoom() > 1 || !Room().RoomList() || IsGuidedFight()) return OtherRoom::None;
    auto rooms = *Room().RoomList();
    auto isOwn = [](auto& room) { return room.name == Room().GetRoom()->name; };
    auto* oldest = ArenaMatchingScreen::Search(rooms, ArenaHandler::GetMaxPlayer());
    if (oldest && !isOwn(*oldest)) return OtherRoom::IsOlder;
    std::erase_if(rooms, isOwn);
    return ArenaMatchingScreen::Search(rooms, ArenaHandler::GetMaxPlayer()) ? OtherRoom::IsYounger : OtherRoom::None;
}

// How many seconds the players in this room wait for others, before the game fills the match. Three players, who could
// form a side, wait a while; otherwise six players who come one after the other would never meet.
static double Patience(OtherRoom other) {
    constexpr double alone = 1.8, forOther = 4.8, asSide = 5, longest = 20;
    if (other == OtherRoom::IsYounger) return forOther;  // its player leaves it and joins this one
    if (!Data::is3VS3 || PlayersInRoom() == 1) return alone;
    return PlayersInRoom() == team ? asSide : longest;
}

void ArenaMatchingScreen::Waiting::RestartIfChanged(int playersNow, OtherRoom otherNow) {
    const bool hasChanged = players != playersNow || other != otherNow;
    const bool isLineInterrupted = Room().IsSilent();  // others may have come without being heard
    if (hasChanged || isLineInterrupted) since = Time::RealSecondsSinceStart();
    players = playersNow;
    other = otherNow;
}
double ArenaMatchingScreen::Waiting::Seconds() const { return Time::RealSecondsSinceStart() - since; }

static void PrepareCalls() {
    auto& ownView = GameInformation::myPhotonView;  // calls the others; it goes when this player leaves the room
    if (!ownView) ownView = Room().Instantiate("ForMatching", {})->Get<NetworkView>();
}

static Task LeaveRoom() {
    Room().Leave();
    co_await Until([] { return !Room().GetRoom(); });
}

Task ArenaMatchingScreen::MatchingStart() {
    if (!co_await GatherPlayers()) co_return;
    canNoLongerCancel = true;
    BackPanel->SetActive(false);
    if (!co_await AssignSides()) co_return LeaveToLobby("Couldn't set up the match. Please try again.");
    ShowSides();
    co_await Seconds(2);
    co_await WaitngForField();
}

// Joins a room, or makes one, and waits until it is full or filled up. Returns false if the game could not fill it; the
// player was then told why.
TaskOf<bool> ArenaMatchingScreen::GatherPlayers() {
    while (!ArenaHandler::MatchingDone) {
        const bool isInRoom = Room().GetRoom();
        if (!isInRoom) {
            co_await TryToEnterRoom();
            continue;
        }
        PrepareCalls();  // for messages to the other players
        const bool isRoomFull = PlayersInRoom() >= ArenaHandler::GetMaxPlayer();
        if (isRoomFull && Room().IsMaster()) {
            CloseRoom();
            Lobby::SendCall("ArenaMatchingDone", RoomTarget::AllBuffered);  // ends this loop in the others' games
            co_return true;
        }
        const bool canGoOn = co_await WaitForPlayers();
        if (!canGoOn) co_return false;
    }
    co_return true;
}

Task ArenaMatchingScreen::TryToEnterRoom() {
    waiting = {};
    co_await Matching();
    const bool hasFailed = !Room().GetRoom();
    if (hasFailed) co_await Seconds(secondsBetweenLooks);
}

// Waits a moment. Then it leaves this room if another player waits in an older one, or fills it up if nobody has come
// for long enough. Returns false if it could not be filled.
TaskOf<bool> ArenaMatchingScreen::WaitForPlayers() {
    co_await Seconds(secondsBetweenLooks);
    const bool hasLostRoom = !Room().GetRoom();
    if (hasLostRoom) co_return true;
    const OtherRoom other = FindOtherRoom();
    if (other == OtherRoom::IsOlder) {
        co_await LeaveRoom();  // to join the older one
        co_return true;
    }
    waiting.RestartIfChanged(PlayersInRoom(), other);
    const bool hasWaitedEnough = waiting.Seconds() >= Patience(other);
    if (!hasWaitedEnough || !Room().IsMaster()) co_return true;
    co_return co_await FillFreePlacesWithAi();
}

// If the line was interrupted while the opponents were loading, another player may have come in, become the room's
// master, and made a match with this player. Then this one drops the loaded opponents and fights the other. Returns
// whether this happened.
static TaskOf<bool> TakeMatchOfOther(double askedForOpponents) {
    constexpr double usual = 2, untilRoomIsHeard = 1;
    const bool wasInterrupted = Time::RealSecondsSinceStart() - askedForOpponents > usual;
    if (wasInterrupted) co_await RealSeconds(untilRoomIsHeard);
    if (!Room().GetRoom() || Room().IsMaster()) co_return false;
    ArenaHandler::enemyAiData.clear();
    ArenaHandler::GetEnemyPlayer();
    co_return true;
}

// Closes the room, so that the match can be filled. If somebody has just come in, the room stays open, because more may
// follow.
bool ArenaMatchingScreen::TryToCloseRoom() {
    const int playersBefore = PlayersInRoom();
    CloseRoom();
    const bool hasSomebodyJustCome = PlayersInRoom() > playersBefore;
    if (hasSomebodyJustCome) CloseRoom(false);  // opens it again
    return !hasSomebodyJustCome;
}

static void SendOpponentsToTeam() {
    Lobby::SendCall("SendingAIData", RoomTarget::OthersBuffered,
                    {std::vector<int>(Data::arenaEnemyTeamRandID.begin(), Data::arenaEnemyTeamRandID.end()),
                     std::vector<int>(Data::arenaEnemyTeamChGen.begin(), Data::arenaEnemyTeamChGen.end()),
                     std::vector<std::string>(Data::arenaEnemyTeamName.begin(), Data::arenaEnemyTeamName.end())});
}

// Asks the server for characters that the game controls, and loads them. Returns false if there are none; the player
// was then told why.
TaskOf<bool> ArenaMatchingScreen::LoadAiOpponents() {
    co_await ArenaHandler::GetAiData();  // chooses them
    if (Data::MachingFail) {
        Data::MachingFail = false;
        LeaveToLobby();
        co_return false;
    }
    if (Data::is3VS3) SendOpponentsToTeam();
    co_await ArenaHandler::AiDataSet();  // loads what they wear and can do
    co_return true;
}

// Fills the match with characters that the game controls. Returns false if there are none.
TaskOf<bool> ArenaMatchingScreen::FillFreePlacesWithAi() {
    if (!TryToCloseRoom()) co_return true;  // goes on waiting
    canNoLongerCancel = true;               // the server now takes a ticket
    if (Data::is3VS3) co_await KickExtraPlayers();
    const double requestTime = Time::RealSecondsSinceStart();
    const bool hasOpponents = co_await LoadAiOpponents();
    if (!hasOpponents) co_return false;
    if (!Data::is3VS3) {
        if (co_await TakeMatchOfOther(requestTime)) co_return true;
        co_await KickExtraPlayers();  // players who came in while the room was closing
    }
    Lobby::SendCall("MatchingAI", RoomTarget::AllBuffered);
    co_return true;
}

// Sends away the players who are too many: three can stay as a side, otherwise only one. The others search again.
Task ArenaMatchingScreen::KickExtraPlayers() {
    constexpr double longest = 3;
    const int allowed = PlayersInRoom() < team ? 1 : team;
    if (PlayersInRoom() > allowed) hasGroupParted = true;
    int staying = 1;  // this player himself
    for (auto& other : Room().Others()) {
        if (staying < allowed)
            staying++;
        else
            Room().Call(GameInformation::myPhotonView, "KickMatch", other);
    }
    const double until = Time::RealSecondsSinceStart() + longest;
    co_await Until([=] { return PlayersInRoom() <= allowed || Time::RealSecondsSinceStart() > until; });
}

// Puts the players on sides in the order in which they came, and tells all games.
static void SendSides() {
    const std::size_t sideSize = Data::is3VS3 ? team : 1;
    std::vector<PlayerId> blue, red;
    for (auto& player : Room().Players()) {
        auto& side = blue.size() < sideSize ? blue : red;
        side.push_back({player.actor});
    }
    Lobby::SendCall("SendTeam", RoomTarget::AllBuffered, {blue, red});
}

static bool KnowsOwnSide() { return Data::posIndex >= 0; }

// Against a team that the game controls, each player's game loads the opponents when the room's master names them.
static bool AreOpponentsLoaded() {
    const bool areControlledByGame = Data::m_eMatchKind == eMatchKind::is3vs3_Ai;
    return !areControlledByGame || ArenaHandler::enemyAiData.size() == team;
}

// The room's master puts the players on sides. Each player's game waits until it knows its own side. Returns false if
// that has failed.
TaskOf<bool> ArenaMatchingScreen::AssignSides() {
    constexpr double longestWait = 10;
    if (Room().IsMaster() && !KnowsOwnSide()) SendSides();  // a former master who has left may have sent them
    const double waitsUntil = Time::RealSecondsSinceStart() + longestWait;
    co_await Until([waitsUntil] {
        const bool isReady = KnowsOwnSide() && AreOpponentsLoaded();
        return isReady || !Room().GetRoom() || Time::RealSecondsSinceStart() > waitsUntil;
    });
    co_return KnowsOwnSide() && Room().GetRoom();
}

Task ArenaMatchingScreen::WaitngForField() {
    constexpr double usual = 1.5, longest = 5;
    if (!Room().GetRoom()) co_return LeaveToLobby("Couldn't set up the match. Please try again.");
    GameInformation::currentRoom = fieldRoom;
    ArenaHandler::isMaster = Room().IsMaster();
    const double begun = Time::RealSecondsSinceStart();
    auto isAloneOrLaterThan = [begun](double seconds) {
        return PlayersInRoom() <= 1 || Time::RealSecondsSinceStart() > begun + seconds;
    };
    if (ArenaHandler::isMaster) {  // he leaves the room last
        co_await Until([=] { return isAloneOrLaterThan(usual); });
        if (PlayersInRoom() > 1) matchText = Localization::Localize("Waiting for selection");
        co_await Until([=] { return isAloneOrLaterThan(longest); });
    }
    Ways::To("ArenaField", {}, GameInformation::currentRoom);
}

void ArenaMatchingScreen::OnClickBackButton() {
    if (!canNoLongerCancel && !GameInformation::Tutorialing) LeaveToLobby();
}
void ArenaMatchingScreen::LeaveToLobby(const std::string& message) {
    hasGroupParted = false;
    if (Room().GetRoom()) Room().Leave();
    ArenaHandler::ResetHandleData();
    ArenaUIManager::Instance()->Show(Data::Arena_Lobby_Screen);
    if (!message.empty()) DynamicErrorScreen::Say(message);
    UIScreenManager::Instance()->ForceHide(ScreenName());
}

// --- Messages from the room's master

static bool IsCallFromMaster() { return Room().Master() && Room().ActorOfRunningCall() == Room().Master()->actor; }

void Lobby::SendCall(const char* call, RoomTarget target, Values arguments) {
    Room().Call(GameInformation::myPhotonView, call, target, std::move(arguments));
}

void Lobby::ArenaMatchingDone() {
    if (IsCallFromMaster()) ArenaHandler::MatchingDone = true;
}
void Lobby::MatchingAI() {
    if (!IsCallFromMaster()) return;
    ArenaHandler::isUser = 1;
    Data::m_eTeam = eTeam::Blue;
    eMatchKind& kind = Data::m_eMatchKind;
    if (kind == eMatchKind::is1vs1)
        kind = eMatchKind::is1vs1_Ai;
    else if (kind == eMatchKind::is1vs1c)
        kind = eMatchKind::is1vs1c_Ai;
    else if (kind == eMatchKind::is3vs3)
        kind = PlayersInRoom() == 1 ? eMatchKind::is3vs3_Solo : eMatchKind::is3vs3_Ai;
    ArenaHandler::MatchingDone = true;
}

void Lobby::SendingAIData(std::vector<int> ids, std::vector<int> genders, std::vector<std::string> names) {
    if (!IsCallFromMaster() || ids.size() != team || genders.size() != team || names.size() != team) return;
    for (std::size_t i = 0; i < team; i++) {
        Data::arenaEnemyTeamRandID[i] = ids[i];
        Data::arenaEnemyTeamChGen[i] = genders[i] ? 1 : 0;
        Data::arenaEnemyTeamName[i] = names[i];
    }
    StartTask(ArenaHandler::AiDataSet());
}

static bool AreAllHere(const std::vector<PlayerId>& side) {
    auto isHere = [](PlayerId player) { return Room().FindPlayer(player.actor) != nullptr; };
    return side.size() <= team && std::ranges::all_of(side, isHere);
}

// If this player is on the side, notes that, and his place there.
static void FindOwnPlace(eTeam side, const std::vector<PlayerId>& players) {
    auto own = std::ranges::find(players, PlayerId{Room().Local().actor});
    if (own == players.end()) return;
    Data::m_eTeam = side;
    Data::posIndex = int(own - players.begin());
}

// The fight's room is named after the first player, and not after this room's master: a gap in the line can change who
// that is, and then the players would go to two different rooms.
static std::string NameOfFieldRoom(PlayerId firstPlayer) {
    int id = GetPropAs<int>(Room().FindPlayer(firstPlayer.actor)->props, "PlayerID");
    return Room().GetRoom()->name + "_" + std::to_string(id);
}

void Lobby::SendTeam(std::vector<PlayerId> blue, std::vector<PlayerId> red) {
    if (!IsCallFromMaster() || blue.empty() || !AreAllHere(blue) || !AreAllHere(red)) return;
    ArenaHandler::roomBluePlayer = blue;
    ArenaHandler::roomRedPlayer = red;
    FindOwnPlace(eTeam::Red, red);
    FindOwnPlace(eTeam::Blue, blue);
    // All players are still here now. After a gap in the line, the others may have left before the match is shown.
    ArenaHandler::GetEnemyPlayer();
    ArenaHandler::PlayerCountForWait = int(blue.size() + red.size());
    const bool isAlone = ArenaHandler::HasAiOpponents() && ArenaHandler::PlayerCountForWait == 1;
    fieldRoom = isAlone ? "" : NameOfFieldRoom(blue.front());
}

void Lobby::KickMatch() {
    if (!IsCallFromMaster()) return;
    UIScreenManager::Instance()->CallScreen(Data::Arena_Matching_Screen, "OnClickBackButton");
    hasGroupParted = true;  // set only now, as leaving the panel resets it
    UIScreenManager::Instance()->CallScreen(Data::Arena_Lobby_Screen, "OnClickMatchingStart");
}
void Lobby::SetTeam(int actor, int side) {
    if (IsCallFromMaster() && actor == Room().Local().actor && (side == 1 || side == 2)) Data::m_eTeam = eTeam(side);
}
void Lobby::SendTeamInfo(std::vector<std::string> blue, std::vector<std::string> red) {
    auto named = [](const std::vector<std::string>& names) {
        std::vector<PlayerId> side;
        for (auto& name : names) {
            side.emplace_back();  // stays empty for this player, and for one who has left
            for (auto& other : Room().Others())
                if (other.name == name) side.back() = {other.actor};
        }
        return side;
    };
    if (IsCallFromMaster() && blue.size() <= team && red.size() <= team) {
        ArenaHandler::roomBluePlayer = named(blue);
        ArenaHandler::roomRedPlayer = named(red);
    }
}
