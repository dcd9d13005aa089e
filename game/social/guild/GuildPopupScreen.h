// A popup that shows the guide to guilds, the guild's buffs, what attending brings, or the emblems to choose from.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/guild/GuildRecords.h"

class GuildPopupScreen : public ListScreen {
public:
    enum View { Guide, Buffs, Attendance, Emblems };
    List<Ref<Node>> viewParent;
    Ref<Text> titleText, subjectText, attendenceGuideText;
    List<Ref<Text>> guideLines;
    Ref<Rows> buffRows, emblemRows;

    static void Open(View view);
    void OnCheckButtonClick() { OnBackButtonClick(); }
    void Redraw() override;

private:
    void DrawGuide();
    void DrawEmblems();
    View view = Guide;
};

// Buying a buff's next level: with the guild's diamonds, or its points.
class GuildBuffLevelupPopupScreen : public BenchScreen {
public:
    Ref<Text> contentsText, chanceText, diaText, pointText;
    Ref<Node> animationBackground, success, failed;
    Ref<Image> icon;

    static void Open(GuildBuffData buff);
    void OnBuyBuffButtonClick(int index);
    void Redraw() override;

private:
    Task Buy(int type);
    GuildBuffData buff;
};
