// Draws what players see to PNG files, in a world of its own:  shots DIR [--language _th] [NAME...]
// The .tour files beside the panels say how each is reached. A panel, scene or figure without a row there is drawn
// without a game around it. Ends with 1 if a panel did not open or cannot be left, an error was logged, a text is cut
// off, a button or text is covered, a row has no room for its children, or the village shows other belongings than the
// server stores.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <span>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/text/Fonts.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/Layout.h"
#include "engine/ui/SceneView.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/ClipPlayer.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/core/Game.h"
#include "game/core/Settings.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/BagSlots.h"
#include "game/modes/older/guildwar/GuildWarfare.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "tests/TradePartner.h"
#include "tools/CompareBelongings.h"

namespace {

struct Stop {  // a row of a .tour file: "Bag:armour rich showHUDToggle Bag ArmorTab"
    std::string name, who;
    List<std::string> way;
    // The feature's folder, such as "items". Each has a world of its own, so that its bags do not depend on other
    // features' rows.
    std::string area;
    std::string Panel() const { return name.substr(0, name.find(':')); }
    std::string File() const {
        return Panel() + (name == Panel() ? "" : "-" + name.substr(name.find(':') + 1)) + ".png";
    }
};

List<Stop> ReadTour() {
    List<Stop> tour;
    std::map<std::string, std::string> files;  // sorted, so that the order is the same on every machine
    const std::string game = Files::ContentFolder() + "/../game/";
    for (auto& file : std::filesystem::recursive_directory_iterator(game))
        if (file.path().extension() == ".tour") files[file.path().string()] = Files::Read(file.path().string()).value();
    for (auto& [path, text] : files) {
        std::string area = path.substr(game.size(), path.find('/', game.size()) - game.size());
        for (auto& line : Split(text, '\n')) {
            List<std::string> words;
            for (auto& word : Split(line.substr(0, line.find('#')), ' '))
                if (!word.empty()) words.Add(word);
            if (words.Count() > 1) tour.Add({words[0], words[1], {words.begin() + 2, words.end()}, area});
        }
    }
    return tour;
}

int faults = 0;
void Report(const std::string& where, const std::string& what) {
    faults++;
    std::cout << where << ": " << what << std::endl;
}

std::string Place(const Node& node) { return (node.Parent() ? Place(*node.Parent()) + "/" : "") + node.name; }

// Reports a child that does not fit into its row, column or grid, and so covers its neighbours.
void FindOverfullLayout(const std::string& where, const Node& node) {
    Ref<LayoutGroup> group = node.Get<LayoutGroup>();
    if (!group || !group->Running() || group->FitsToChildren()) return;
    constexpr float noticed = 1;
    Vec2 room = node.Size();
    for (Node* child : node.Children()) {
        if (!child->IsActiveIgnoringParents() || !child->IsWidget()) continue;
        Vec2 size = child->Size(), pivot = child->Rect().pivot, at = child->AnchoredPosition();
        float left = at.x - pivot.x * size.x, top = -at.y - (1 - pivot.y) * size.y;
        if (left < -noticed || top < -noticed || left + size.x > room.x + noticed || top + size.y > room.y + noticed)
            return Report(where, "there is no room for " + child->name + " in " + Place(node));
    }
}

// --- Texts that are covered

struct Quad {  // something drawn, with its lower left and upper right corner on the screen
    const Painter::Vertex *low, *high;
    const Painter::Batch* batch;

    const Pages::Page& Page() const { return Pages::All()[std::size_t(batch->page)]; }
    bool Has(Vec2 p) const {
        return p.x >= low->x && p.x < high->x && p.y <= low->y && p.y > high->y &&
               (batch->clip == Box() || batch->clip.Has(p));
    }
    bool Hides(Vec2 p) const {
        if (!Has(p)) return false;
        if (Page().holdsGlyphs) return true;  // two letters in one place
        float across = (p.x - low->x) / (high->x - low->x), up = (p.y - low->y) / (high->y - low->y);
        float x = (low->u + (high->u - low->u) * across) * float(Page().picture.width);
        float y = (low->v + (high->v - low->v) * up) * float(Page().height);
        constexpr std::uint32_t opaque = 216 * 255;
        return (Page().picture.At(int(x), int(y)) >> 24) * (low->color >> 24) > opaque;
    }
};
Painter painter;
std::vector<Quad> drawn;  // what the picture shows, in order; without figures, and what lies below a veil

void NoteWhatIsDrawn() {
    painter.Clear();
    drawn.clear();
    painter.SetView(Screen::UnitsToPixelsTransform());
    SceneView::Paint(painter);
    Vec2 size = Screen::SizeInPixels();
    for (auto& batch : painter.batches) {
        auto* next = &batch == &painter.batches.back() ? nullptr : &batch + 1;
        int vertexEnd = next ? next->firstVertex : int(painter.vertices.size());
        int indexEnd = next ? next->firstIndex : int(painter.indices.size());
        bool hasQuads = batch.firstIndex == indexEnd && batch.page >= 0;  // no figure, and its picture is there
        if (!hasQuads) continue;
        for (int at = batch.firstVertex; at < vertexEnd; at += 4) {
            auto* corner = painter.vertices.data() + at;
            Quad quad{corner, corner + 2, &batch};
            bool coversScreen = quad.Has({1, 1}) && quad.Has(size - Vec2{1, 1});
            bool isVeil = coversScreen && corner->color >> 24 > 80;  // dark enough that nobody reads what is below
            if (isVeil)
                drawn.clear();
            else
                drawn.push_back(quad);
        }
    }
}

// Reports a text if more than a quarter of its letters is covered. If all are, that is on purpose, as with a panel over
// another one; but a text never lies on another one on purpose, except for a moment while an animation moves it.
void FindCoveredText(const std::string& where, Text& text) {
    if (auto clips = text.node->GetInParents<ClipPlayer>(); clips && clips->IsPlaying()) return;
    Painter alone;  // only the letters, without their outline
    alone.SetView(painter.View());
    const Box& box = text.node->LocalBox();
    Flat corner = SceneView::NodeToScreenTransform(*text.node) * Flat{1, 0, 0, 1, box.left, box.bottom};
    text.Layout().Paint(alone, corner, White);
    if (alone.vertices.empty()) return;
    auto isFirst = [&first = *alone.vertices.data()](auto& quad) {
        return quad.low->x == first.x && quad.low->y == first.y && quad.low->u == first.u;
    };
    auto letter = std::find_if(drawn.begin(), drawn.end(), isFirst);  // the text's other letters follow it
    auto after = letter + std::min(drawn.end() - letter, std::ptrdiff_t(alone.vertices.size() / 4));
    int points = 0, covered = 0, byLetters = 0;
    for (; letter != after; ++letter)
        for (float up : {.25f, .5f, .75f}) {
            Vec2 point{(letter->low->x + letter->high->x) / 2,
                       letter->low->y + (letter->high->y - letter->low->y) * up};
            if (!letter->Has(point)) continue;  // scrolled out of sight
            auto cover = std::find_if(after, drawn.end(), [&](auto& quad) { return quad.Hides(point); });
            points++;
            covered += cover != drawn.end();
            byLetters += cover != drawn.end() && cover->Page().holdsGlyphs;
        }
    bool isPartlyCovered = covered * 4 > points && covered < points;
    bool isUnderLetters = byLetters * 4 > points;
    if (isPartlyCovered || isUnderLetters)
        Report(where, "something covers this text in " + Place(*text.node) + ": " + text.text);
}

// Reports what a thumb misses or an eye cannot read on a phone at arm's length, where 9 units are a millimetre. Things
// in the world are left out: they grow and shrink.
void FindTooSmall(const std::string& where, Node& node) {
    constexpr float leastButton = 44, leastLetters = 14;
    if (!Place(node).starts_with("UiRoot/")) return;
    Flat place = SceneView::NodeToScreenTransform(node);
    float scale = std::hypot(place.a, place.b);
    if (Ref<Text> text = node.Get<Text>(); text && text->IsEnabled() && !text->text.empty()) {
        Ref<Image> below = node.Parent()->Get<Image>();
        bool isOnButton = below && below->color.a > 0 && below->sprite.Name().starts_with("button");
        if (text->Layout().fontSize * scale < leastLetters - .1f)
            Report(where, "these letters are too small in " + Place(node) + ": " + text->text);
        if (isOnButton && text->color == White && text->outlineWidth == 0)
            Report(where, "this word on a button needs an outline in " + Place(node) + ": " + text->text);
    }
    Ref<Button> button = node.Get<Button>();
    if (!button || !button->interactable || !SceneView::IsTappable(node)) return;
    if (Vec2 size = node.Size() * scale; std::min(size.x, size.y) < leastButton - .1f)
        Report(where, "a thumb misses " + Place(node));
}

bool IsInReach(const Ref<Button>& button) { return button->interactable && SceneView::IsTappable(*button->node); }

// Reports a button or switch under another part of its panel, if players cannot close that part. One that is locked on
// purpose must not be interactable.
void FindCovered(const std::string& where, Node& node) {
    Ref<Button> button = node.Get<Button>();
    Ref<Toggle> toggle = node.Get<Toggle>();
    bool isInUse = (button && button->interactable) || (toggle && toggle->interactable);
    if (!isInUse || SceneView::IsTappable(node)) return;
    Vec2 middle = SceneView::MiddleOnScreen(node);
    auto list = node.GetInParents<ScrollView>();
    if (list && !list->node->LocalBox().Has(list->ToLocal(middle))) return;  // it is scrolled out of sight
    // From what lies over it, goes up to the node that holds both. The last node before is all that covers it.
    auto isWithin = [&](const Ref<Node>& outer) {
        return outer->GetAllInChildren<Control>().Contains(node.Get<Control>());
    };
    Ref<Node> cover, both = SceneView::At(middle).node;
    while (both && !isWithin(both)) {
        cover = both;
        both = both->Parent();
    }
    if (!cover || !both || !both->GetInParents<ActiveScreen>()) return;
    bool isShade = cover->Get<Button>() && cover->Size().x >= screenWidth;  // a tap on it closes what lies above it
    auto closes = [&](auto& one) { return one->node != cover && IsInReach(one); };
    if (!isShade && std::ranges::none_of(cover->GetAllInChildren<Button>(), closes))
        Report(where, Place(node) + " is covered by " + cover->name);
}

// Reports a panel that players cannot leave: no button is in reach, and it does not end by itself.
void FindClosedIn(const std::string& where) {
    auto hasWayOut = [] {
        for (auto& button : Node::FindComponents<Button>())  // the village's purse is no way out
            if (button->node->GetInParents<ActiveScreen>() && IsInReach(button)) return true;
        return false;
    };
    constexpr double patience = 20;  // seconds: after a victory, what was won appears piece by piece
    Ref<UIScreenManager> screens = UIScreenManager::Instance();
    if (screens->HasPanelInFront() && !screens->HasLoadingWindow() && !Loop::RunUntil(hasWayOut, patience))
        Report(where, "there is no way out");
}

void FindFaults(const std::string& where, Node& node) {
    if (!node.IsActiveIgnoringParents()) return;
    FindTooSmall(where, node);
    FindCovered(where, node);
    FindOverfullLayout(where, node);
    Ref<Text> text = node.Get<Text>();
    if (text && text->IsEnabled() && Place(node).starts_with("UiRoot/")) FindCoveredText(where, *text);
    // Some texts only show their beginning, such as long chat messages.
    bool showsItsBeginning = text && text->wrap && !text->overflow;
    if (text && text->IsEnabled() && !showsItsBeginning && !text->FitsBox())
        Report(where, "this text is cut off in " + Place(node) + ": " + text->text);
    for (Node* child : node.Children()) FindFaults(where, *child);
}

void TapCompanion(const std::string& asked) {
    auto sign = asked.find('*');
    int copy = sign == asked.npos ? 1 : std::stoi(asked.substr(sign + 1));
    Ref<CompanionInventoryScreen> list = Node::FindActive("CompanionInventoryPanel")->Get<CompanionInventoryScreen>();
    for (auto& pet : PetInventoryDataHandler::Instance().petInventorySlotArray) {
        if (pet->petName != asked.substr(0, sign)) continue;
        copy--;
        if (copy > 0) continue;
        list->ShowPageWithCompanion(pet->itemID);
        return Hands::Tap("PetSlot" + std::to_string(pet->slotIndex - list->FirstIndexOnPage() + 1));
    }
    Fail("There is no companion " + asked + ".");
}

// Calls a panel: "PANEL/OPERATION/ARGUMENT...", with one number or up to three texts.
void TellPanel(const std::string& what) {
    auto parts = Split(what, '/');
    int arguments = parts.Count() - 2;
    parts.resize(std::max<std::size_t>(parts.size(), 5));  // texts that are not given are empty
    const std::string &panel = parts[0], &operation = parts[1], &first = parts[2];
    auto screens = UIScreenManager::Instance();
    bool isNumber = !first.empty() && first.find_first_not_of("0123456789") == std::string::npos;
    if (isNumber)
        screens->CallScreen(panel, operation, {std::stoi(first)});
    else if (arguments > 1)
        screens->CallScreen(panel, operation, {first, parts[3], parts[4]});
    else if (arguments == 1)
        screens->CallScreen(panel, operation, {first});
    else
        screens->CallScreen(panel, operation);
}

void TapWhereHandPoints(int times) {
    for (; times > 0; times--) {
        Hands::WaitToSee("handObject");
        Input::TapAt(SceneView::MiddleOnScreen(*Node::FindActive("handObject")));
        Loop::Run(60);
    }
}

void GoToWar(int side) {  // no button leads there
    auto way = Node::Create("way")->Add<GuildWarfare>();
    way->obj = Node::Create("sides");
    way->OnStartGuildWarfare(side);
}

void HoldFingerOn(const std::string& widget) {
    ScreenEvents finger;
    finger.touches.push_back({0, TouchEvent::Phase::Begin, SceneView::MiddleOnScreen(*Node::FindActive(widget))});
    Input::ProcessEvents(finger);
    Loop::Run(2);
}

// A step is a widget to tap, with "~" for a blank in its name, or one of these:
//   see=NAME            waits until the widget can be seen
//   wait=SECONDS        lets the game run
//   try=WIDGET          taps it if it is there
//   hold=WIDGET         keeps a finger on it
//   type=TEXT           types into the chosen field
//   key=NAME*FRAMES     holds a key
//   companion=NAME*COPY taps it in the list of companions; "*2" is the second one of this name
//   hand=TIMES          taps what the guide's hand shows
//   open=PANEL          opens the panel
//   door=PANEL          enters it as by its button in the village
//   with=PANEL          opens it with the thing that is chosen in the bag
//   tell=PANEL/OPERATION/ARGUMENT...    calls the panel, as the code that opens it does
//   war=SIDE            goes to this side's field of the guild war
//   trade               another player offers a trade
//   announced           another player announces what he trades
//   written=TEXT        he writes to this one
//   team                another player's team looks for members
//   invited             another player invites into his guild
void Walk(std::string step) {
    std::replace(step.begin(), step.end(), '~', ' ');
    auto sign = step.find('=');
    std::string word = step.substr(0, sign), rest = sign == step.npos ? "" : step.substr(sign + 1);
    if (sign == step.npos)
        Hands::Tap(step);
    else if (word == "try") {
        // Taps at once, without waiting for the widget, because a fight may end meanwhile.
        if (Node::FindActive(rest)) Input::Tap(rest);
    } else if (word == "see")
        Hands::WaitToSee(rest);
    else if (word == "companion")
        TapCompanion(rest);
    else if (word == "open")
        UIScreenManager::Instance()->Show(rest);
    else if (word == "door")
        PanelEntrances::Press(rest);
    else if (word == "tell")
        TellPanel(rest);
    else if (word == "hand")
        TapWhereHandPoints(std::stoi(rest));
    else if (word == "with")
        BenchScreen::OpenWith(
            rest, UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel")->currentSlot->thing);
    else if (word == "wait")
        Loop::Run(int(60 * std::stof(rest)));
    else if (word == "type")
        Input::Type(rest);
    else if (word == "key")
        Input::Press(rest.substr(0, rest.find('*')), std::stoi(rest.substr(rest.find('*') + 1)));
    else if (word == "war")
        GoToWar(std::stoi(rest));
    else if (word == "hold")
        HoldFingerOn(rest);
    else
        Fail("The tour does not know the step " + step + ".");
}

// Another player in the village, whose team for Spirit Reaver looks for members.
struct Leader {
    RoomClient game;
    int poll = Loop::On(Loop::Phase::Receive, [this] { game.Poll(); });
    Leader() {
        game.make = [](const std::string&) { return Node::Create("unseen"); };
        game.SetServer(GameSettings::Get("server.rooms"));
        game.SetLocalName("Bramble");
        game.Connect("0.1");
        Hands::WaitFor("another game", [this] { return game.GetState() == RoomClient::State::Lobby; });
        game.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
        Hands::WaitFor("its player", [] { return RaidTeam::FindInRoom("Bramble"); });
        game.SetLocalProps({{"TeamState", int(RaidTeam::TeamState::TeamMaster)},
                            {"BossTeamString", "For tonight,Spirit Reaver,1,Bramble/Bramble+64+Owl Sage,3,2"}});
        Loop::Run(20);
    }
    ~Leader() { Loop::Off(poll); }
};

class Tour {
public:
    Tour(std::string folder, std::string language, std::string data)
        : folder(std::move(folder)), language(std::move(language)), data(std::move(data)) {
        GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
        // `RealSecondsSinceStart` adds up the lengths of the frames here. So the game's date does not depend on the
        // machine's clock.
        DateTime::SetClock([start = DateTime::Of(2026, 12, 24, 12), since = Time::RealSecondsSinceStart()] {
            return start.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
        poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
        Hands::patience = 20;
        Hands::picture = this->folder + "/stuck.png";
    }
    ~Tour() { Loop::Off(poll); }

    void Visit(const Stop& stop) {
        LogWatcher before = SetLogWatcher([&](bool isError, std::string_view line) {
            if (isError) Report(stop.name, std::string(line));
            return isError;
        });
        try {
            BeInVillageAs(stop.who);
            std::unique_ptr<TradePartner> partner;
            std::unique_ptr<Leader> leader;
            for (auto& step : stop.way) {
                if (step == "trade")
                    partner = BeginTrade();
                else if (step == "announced")
                    partner = Announce();
                else if (partner && step.starts_with("written="))
                    partner->link.Emit("FRIEND_SENDMSG", WhisperFrom(step));
                else if (step == "team")
                    leader = std::make_unique<Leader>();
                else if (step == "invited")
                    InviteToGuild();
                else
                    Walk(step);
            }
            Hands::WaitToSee(stop.Panel());
            Loop::Run(40);
            SceneView::Capture(folder + "/" + stop.File());
            NoteWhatIsDrawn();
            for (auto& root : Scenes::Roots()) FindFaults(stop.name, *root);
            FindClosedIn(stop.name);
            UIScreenManager::Instance()->AllBack();
            if (auto chat = ChatContent::Get()) chat->Close();  // `AllBack` does not close the chat
            Loop::Run(20);
            if (Scenes::Active() == "Lobby")
                CompareBelongings(servers.store, [&](const std::string& what) { Report(stop.name, what); });
        } catch (const std::exception& failure) {
            auto told = Node::FindActive("messageLabel");
            Report(stop.name, failure.what() + (told ? " It says: " + told->Get<Text>()->text : ""));
            who.clear();  // the next row begins at the title
        }
        SetLogWatcher(before);
    }

private:
    void InviteToGuild() {
        sandbox::Json told;
        told["retCode"] = 1;
        told["inviteName"] = "Thimble";
        told["guildName"] = "Night Owls";
        servers.events.FindGuest(GameInformation::FinalUsername)->Emit("GUILD_INVITE", told);
    }
    static std::string WhisperFrom(std::string step) {
        std::replace(step.begin(), step.end(), '~', ' ');
        sandbox::Json line;
        line["tochat"] = GameInformation::FinalUsername;
        line["msg"] = step.substr(step.find('=') + 1);
        return line.Text();
    }
    std::unique_ptr<TradePartner> Announce() {
        auto partner = std::make_unique<TradePartner>(servers);
        GameInformation::otherPlayerListingName.Add(partner->name);
        GameInformation::otherPlayerListing.Add("Old armour for a good sword");
        return partner;
    }
    std::unique_ptr<TradePartner> BeginTrade() {
        constexpr int weapon = 1, potion = 4, healthPotion = 254;
        auto partner = std::make_unique<TradePartner>(servers);
        partner->agrees = true;
        partner->StartTradeWith(GameInformation::FinalUsername);
        for (auto& piece : partner->Own().pieces)
            if (auto* kind = sandbox::Catalogue::Find(sandbox::Catalogue::Pieces(), piece.kind);
                kind && kind->place == 1 && !piece.place) {
                partner->Put(weapon, piece.id);
                break;
            }
        partner->Put(potion, healthPotion, 20);
        partner->Say("TRADE_GOLD", "\"gold\":\"50000\"");
        partner->Say("TRADE_CHAT", "\"msg\":\"A sword and potions for your old armour?\"");
        Hands::WaitFor("the offer", [] { return !DirectTrade::talk.empty(); });
        return partner;
    }

    void BeInVillageAs(const std::string& wanted) {
        // The temple's hall is a "Lobby", too, but has no button "Adventure".
        if (who == wanted && Scenes::Active() == "Lobby" && Node::FindActive("Adventure")) {
            if (auto menu = Node::FindActive("showHUDToggle")->Get<Toggle>(); menu->isOn) menu->SetIsOn(false);
            return Loop::Run(20);
        }
        who = wanted;
        Files::SetDataFolder(data + "/" + who);
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(who));
        Hands::RestartGame();
        Hands::WaitToSee("tapToFadeIn");
        if (auto text =
                Files::Read(Files::ContentFolder() + "/bundles/jsonbundle/LanguageTranslation" + language + ".txt"))
            Localization::SetDictionary(ReadDictionary(*text));
        if (language == "_cn") Fonts::SetLanguage("Chinese");
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        Hands::WaitForScene("Lobby");
        Hands::WaitToSee("LobbyHUDPanel");
        Loop::Run(60);
    }

    std::string folder, language, data, who;
    sandbox::Sandbox servers{""};
    int poll = 0;
};

// Draws a figure at eight moments of a motion. `asked` names both, such as "Storm Heron:Attack1"; without a motion, the
// figure stands.
void PlaceFigure(const std::string& asked, Ref<Node> root) {
    auto colon = asked.find(':');
    std::string motion = colon == asked.npos ? "Idle" : asked.substr(colon + 1);
    for (int i = 0; i < 8; i++) {
        Ref<Node> place = Node::Create("Moment", root);
        place->SetRect(
            {.anchoredPosition = {-480.f + 320.f * float(i % 4), i < 4 ? 40.f : -300.f}, .sizeDelta = {10, 10}});
        place->SetLocalScale({1.6f, 1.6f, 1});
        auto figure = place->Add<SkeletonAnimation>();
        figure->skeleton = asked.substr(0, colon);
        figure->loop = false;
        figure->timeScale = 0;
        figure->Initialize();
        figure->SetAnimationName(motion);
        figure->State()->Advance(figure->Duration(motion) * float(i) / 8);
    }
}

// Draws all monsters and bosses side by side, because players must be able to tell them apart by their outlines.
void PlaceMonsters(Ref<Node> root) {
    constexpr int inRow = 15;
    constexpr float wide = 84, high = 114, least = .25f;
    int number = 0;
    for (auto& name : Templates::Names("object")) {
        Ref<Node> pattern = Templates::Find(name);
        if (pattern->Tag() != "EnemyParent") continue;
        Ref<Node> place = Node::Create(name, root);
        Vec2 at{wide * (float(number % inRow) - inRow / 2), 246 - high * float(number / inRow)};
        place->SetRect({.anchoredPosition = at, .sizeDelta = {wide, 20}});
        Ref<Node> body = Node::Create("Body", place);
        body->SetRect({.anchoredPosition = {0, 12}, .sizeDelta = {10, 10}});
        float size = least * std::sqrt(pattern->Child(0)->LocalScale().x);
        body->SetLocalScale({size, size, 1});
        auto figure = body->Add<SkeletonAnimation>();
        figure->skeleton = name;
        figure->Initialize();
        figure->SetAnimationName("Idle");
        auto label = place->Add<Text>();
        label->text = name;
        label->size = 11;
        number++;
    }
}

void DrawOutsidePlay(const std::string& name, const std::string& folder) {
    if (Templates::Names("scene").Contains(name)) {
        Scenes::Load(name);
        Loop::Run(30);
    } else {
        Scenes::SetBuilder({});
        Scenes::Load("");
        Loop::Run(1);
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {1280, 720}});
        root->Add<Raycaster>();
        // A colour behind popups, so that their edges can be seen.
        auto back = root->Add<Image>();
        back->color = Color::Hex(0x3E7A84);
        if (Templates::Names("panel").Contains(name))
            Templates::Find(name)->Copy(root)->name = name;
        else if (name == "Monsters")
            PlaceMonsters(root);
        else
            PlaceFigure(name, root);
        Loop::Run(30);
        Scenes::SetBuilder(Templates::BuildScene);
    }
    SceneView::Capture(folder + "/" + name + ".png");
}

// Visits the stops of one feature in a game of its own.
void VisitArea(std::span<const Stop> stops, const std::string& folder, const std::string& language,
               const std::string& data) {
    const std::string& area = stops[0].area;
    pid_t game = fork();
    if (game == 0) {
        GameStart::Prepare();
        {
            Tour world(folder, language, data + "/" + area);
            for (auto& stop : stops) world.Visit(stop);
        }
        std::cout.flush();
        _exit(faults > 0);
    }
    int result = 0;
    if (game > 0 && waitpid(game, &result, 0) > 0 && result == 0) return;
    if (game < 0 || !WIFEXITED(result)) Report(area, "the game crashed");
    faults++;
}

bool IsMissingPanel(const std::string& name) {
    bool isPanel = name.ends_with("Panel") || name.ends_with("Screen");  // other unknown names are figures
    return isPanel && !Templates::Names("panel").Contains(name);
}
void ReportMissingPanel(const std::string& name) {
    std::string alike;
    for (auto& panel : Templates::Names("panel"))
        if (panel.starts_with(name.substr(0, 5))) alike += " " + panel;
    Report(name, "there is no panel of this name" + (alike.empty() ? "" : ", but" + alike));
}

}  // namespace

int main(int count, char** words) {
    if (count < 2) {
        std::cerr << "Call it as tools/shots DIR [--language _th] [NAME...]\n";
        return 2;
    }
    std::string folder = words[1], language = "_eng";
    List<std::string> wanted;
    for (int i = 2; i < count; i++) {
        bool isLanguageNext = words[i] == std::string("--language") && i + 1 < count;
        if (!isLanguageNext) {
            wanted.Add(words[i]);
            continue;
        }
        i++;
        language = words[i];
    }
    std::filesystem::create_directories(folder);
    char data[] = "/tmp/shotsXXXXXX";
    Files::SetDataFolder(mkdtemp(data));

    List<Stop> tour = ReadTour(), chosen;
    for (auto& stop : tour)
        if (wanted.Count() == 0 || wanted.Contains(stop.name) || wanted.Contains(stop.Panel())) chosen.Add(stop);
    int pictures = chosen.Count();
    for (auto at = chosen.begin(); at != chosen.end();) {
        auto end = std::find_if(at, chosen.end(), [&](auto& stop) { return stop.area != at->area; });
        VisitArea({at, end}, folder, language, data);
        at = end;
    }

    GameStart::Prepare();
    for (auto& name : wanted) {
        auto isListed = [&](auto& stop) { return stop.name == name || stop.Panel() == name; };
        if (std::ranges::any_of(tour, isListed)) continue;
        if (IsMissingPanel(name))
            ReportMissingPanel(name);
        else {
            DrawOutsidePlay(name, folder);
            pictures++;
        }
    }
    std::filesystem::remove_all(data);
    std::cout << pictures << " pictures are in " << folder << (faults ? "; see the lines above" : "") << "\n";
    return faults > 0;
}
