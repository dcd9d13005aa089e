// Figures in the background of a scene: a group of them, and copies of the whole group at other places. The mine and
// the jungle share a scene, so there are two sets: `World` for the mine, `Local` for the jungle.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/rules/Pool.h"
#include "game/core/reports/PlayerLocation.h"

struct AnimaionSystemData {
    bool Play = true, Loop = false;
    float WaitingTime = 0, Pitch = 1;
};
RECORD(AnimaionSystemData, Play, WaitingTime, Pitch, Loop)

class AnimationManager : public Component {
public:
    List<std::string> worldAnimName, LocalAnimName;
    List<Vec3> World_Group_Pos, Local_Group_Pos;  // the position of the group, then those of its copies
    AnimaionSystemData World_Data, Local_Data;
    int CopyCount = 4;
    List<Ref<SkeletonAnimation>> m_World_Animation, m_Local_Animation;
    static inline Ref<Node> AnimationGroup;

    void OnCreated() override { AnimationGroup = Node::Create("Animations Group"); }

    void OnFirstFrame() override {
        if (PlayerLocation::isInJungle && PlayerLocation::isInJungle())
            CreateFigures(LocalAnimName, Local_Group_Pos, m_Local_Animation);
        else
            CreateFigures(worldAnimName, World_Group_Pos, m_World_Animation);
    }

    void OnFrame() override {
        if (!World_Data.Play) StopAnim(m_World_Animation);
        if (!Local_Data.Play) StopAnim(m_Local_Animation);
    }

private:
    void CreateFigures(const List<std::string>& names, const List<Vec3>& places, List<Ref<SkeletonAnimation>>& set) {
        if (places.Count() < std::max(names.Count(), 1)) return;
        for (auto& name : names)
            Guard("the background figure " + name, [&] {
                Ref<Node> made = CopyTemplate(name);
                if (!made || !made->Get<SkeletonAnimation>()) Fail("it is no figure");
                made->SetParent(AnimationGroup, false);
                made->SetActive(true);
                set.Add(made->Get<SkeletonAnimation>());
            });
        AnimationGroup->SetPosition(places[0]);
        for (int i = 1; i <= std::min(CopyCount, places.Count() - 1); i++)
            AnimationGroup->Copy()->SetPosition(places[i]);
    }
    static void StopAnim(List<Ref<SkeletonAnimation>>& figures) {
        for (auto& figure : figures)
            if (figure) figure->SetAnimationName("");
    }
};
FIELDS(AnimationManager, Component, worldAnimName, LocalAnimName, World_Group_Pos, Local_Group_Pos, World_Data,
       Local_Data, CopyCount)
