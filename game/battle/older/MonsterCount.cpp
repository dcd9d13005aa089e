// A list of the stage's monsters that the player can fold and unfold, and the base stats of the stage's monsters.
#include "game/core/Game.h"

struct MonsterPerStageDataHandler {
    int BaseHP = 0, BaseDef = 0, BaseDamageMin = 0, BaseDamageMax = 0;
    static MonsterPerStageDataHandler& Instance() {
        static MonsterPerStageDataHandler instance;
        return instance;
    }
};

class MonsterCount_Generator : public Component {
public:
    static inline Ref<MonsterCount_Generator> monsGen;
    // labels for the names and the counts of six kinds of monsters
    List<Ref<Node>> monsterCountName, monsterCountTotal;
    void OnCreated() override { monsGen = this; }
};
FIELDS(MonsterCount_Generator, Component, monsterCountName, monsterCountTotal)

class MonsterCount_Sign : public Component {  // on the list's two buttons: plus unfolds it, minus folds it
public:
    Ref<Node> minusSign, plusSign, lower;
    void OnClick() {
        if (node != minusSign && node != plusSign) return;
        bool open = node == plusSign;
        minusSign->SetActive(open);
        plusSign->SetActive(!open);
        lower->SetActive(open);
    }
};
FIELDS(MonsterCount_Sign, Component, minusSign, plusSign, lower)
CALLS(MonsterCount_Sign, OnClick)
