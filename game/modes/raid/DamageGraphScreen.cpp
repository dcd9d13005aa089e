#include "game/modes/raid/DamageGraphScreen.h"

#include "engine/core/Time.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/ui/CustomColor.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DamageGraphContainer, Component, nickNameText, totalDamageText, RankText, graph, flag_1st, flag_2nd, flag_3rd,
       normal, mine)
FIELDS(DamageGraphScreen, ActiveScreen, container, personalGraphScroll, guildlGraphScroll)
CALLS(DamageGraphScreen, CloseButtonClick)

// --- A row of the chart

void DamageGraphContainer::Clear() {
    for (auto& marker : {flag_1st, flag_2nd, flag_3rd, normal, mine}) marker->SetActive(false);
    RankText->text.clear();
    RankText->size = 20;
    nickNameText->color = White;
}

void DamageGraphContainer::SetData(const std::string& name, double damage, int rank, int iD) {
    Clear();
    playerName = name;
    viewID = iD;
    ranking = rank;
    totalDamage = damage;
    nickNameText->text = name;
    if (name == FinalUsername) nickNameText->color = CustomColor::orange;
    graph->SetFillAmount(roomTotalDamage > 0 ? float(damage / roomTotalDamage) : 0);
    SetFlag(rank);
}

void DamageGraphContainer::SetFlag(int rank) {
    const Ref<Node>* flags[] = {&flag_1st, &flag_2nd, &flag_3rd};
    if (rank >= 0 && rank < 3) return (*flags[rank])->SetActive(true);
    bool own = playerName == FinalUsername;
    (own ? mine : normal)->SetActive(true);
    RankText->size = own ? 25 : 20;
    SetRank(rank);
}
void DamageGraphContainer::SetRank(int rank) { RankText->text = std::to_string(rank + 1); }

// --- The charts

void DamageGraphScreen::Begin(Chart& chart, Ref<ScrollView> view) {
    chart.view = view;
    view->onDragBegin.Add([&chart] { chart.lastDragTime = Time::now; });
}

void DamageGraphScreen::Show() {
    Begin(players, personalGraphScroll);
    Begin(guilds, guildlGraphScroll);
    container->SetActive(false);
    guildlGraphScroll->node->Parent()->SetActive(GuildBossRaid);
    ActiveScreen::Show();
}

// A guild whose members have left the room keeps the damage that they did.
void DamageGraphScreen::SumGuildDamage() {
    std::map<std::string, double> sums;
    for (auto& player : DamageGraphData)
        if (!player.guildName.empty()) sums[player.guildName] += player.totaldamage;
    for (auto& [name, sum] : sums) {
        auto known = std::find_if(GuildDamageGraphData.begin(), GuildDamageGraphData.end(),
                                  [&, &name = name](auto& guild) { return guild.name == name; });
        if (known != GuildDamageGraphData.end())
            known->totaldamage = sum;
        else
            GuildDamageGraphData.Add({.totaldamage = sum, .name = name, .guildName = name});
    }
}

void DamageGraphScreen::Draw(Chart& chart, List<PlayerDamageData>& all) {
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.totaldamage > b.totaldamage; });
    FitHeight(chart, all.Count());
    for (int rank = 0; rank < all.Count(); rank++) {
        const PlayerDamageData& entry = all[rank];
        auto& row = chart.rows[entry.name];
        if (!row) row = MakeRow(chart, rank);
        row->SetData(entry.name, entry.totaldamage, rank, entry.id);
    }
}

// The chart is only as high as its rows, so that the fight stays in sight.
void DamageGraphScreen::FitHeight(Chart& chart, int rows) {
    constexpr int maxRowsInView = 5;
    constexpr float titleHeight = 64;
    const float rowHeight = container->Size().y;
    Ref<Node> content = chart.view->content, window = chart.view->node->Parent();
    content->SetSize({content->Size().x, rowHeight * float(rows)});
    const int rowsInView = std::clamp(rows, 1, maxRowsInView);
    window->SetSize({window->Size().x, titleHeight + rowHeight * float(rowsInView)});
}

Ref<DamageGraphContainer> DamageGraphScreen::MakeRow(Chart& chart, int rank) {
    constexpr Vec2 topLeft{0, 1};
    auto row = container->Copy(chart.view->content)->Get<DamageGraphContainer>();
    row->node->SetRect({.anchorMin = topLeft,
                        .anchorMax = topLeft,
                        .pivot = topLeft,
                        .anchoredPosition = {0, -container->Size().y * float(rank)},
                        .sizeDelta = container->Size()});
    row->node->SetActive(true);
    return row;
}

// Moves each row to its place. The player's own row stays in view, unless he has just scrolled.
void DamageGraphScreen::Slide(Chart& chart, const std::string& ownName) {
    constexpr float speed = 4.5f;
    constexpr double secondsToLookAround = 5;
    const float rowHeight = container->Size().y;
    for (auto& [name, row] : chart.rows) {
        Vec2 at = row->node->AnchoredPosition();
        float goal = -rowHeight * float(row->ranking);
        row->node->SetAnchoredPosition({at.x, at.y + (goal - at.y) * Clamp01(speed * Time::delta)});
    }
    auto mine = chart.rows.find(ownName);
    if (mine == chart.rows.end() || Time::now - chart.lastDragTime < secondsToLookAround) return;
    Ref<Node> content = chart.view->content;
    const float viewHeight = chart.view->node->Size().y, rowTop = -mine->second->node->AnchoredPosition().y;
    const float rowInMiddle = rowTop - viewHeight / 2 + rowHeight / 2;
    const float furthestScroll = std::max(0.f, content->Size().y - viewHeight);
    content->SetAnchoredPosition({content->AnchoredPosition().x, std::clamp(rowInMiddle, 0.f, furthestScroll)});
}

// The combo panel is in the same corner and opens again with each blow, so it would cover the chart.
void DamageGraphScreen::StayAboveComboPanel() {
    auto combo = UIScreenManager::Instance()->GetActiveScreen("ComboPanel");
    if (combo && combo->node->Parent() == node->Parent() && combo->node->SiblingIndex() > node->SiblingIndex())
        node->SetSiblingIndex(combo->node->SiblingIndex());
}

void DamageGraphScreen::OnFrame() {
    constexpr float secondsBetweenSorts = .5f;
    StayAboveComboPanel();
    secondsUntilSort -= Time::delta;
    if (secondsUntilSort <= 0) {
        secondsUntilSort = secondsBetweenSorts;
        Draw(players, DamageGraphData);
        if (GuildBossRaid) {
            SumGuildDamage();
            Draw(guilds, GuildDamageGraphData);
        }
    }
    Slide(players, FinalUsername);
    if (GuildBossRaid) Slide(guilds, GuildNames);
}

void DamageGraphScreen::CloseButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
