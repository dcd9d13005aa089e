// Base of the panels on which a new thing inherits, for diamonds, what an older one had reached. The older one is used
// up.
#pragma once
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/items/reforge/GreatWork.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

template <class Work>
class Succession : public Work {
public:
    Ref<MaterialSlot> materialSlot;
    Ref<Node> optionHelpBox;

    bool Take(const Thing& thing) override {
        Thing main = this->Main();
        if (!main || thing == main || !this->AcceptsKind(thing)) return Work::Take(thing);
        if (IsMaterial(thing))
            material = 0;
        else if (std::string why = WhyCannotInheritFrom(main, thing); !why.empty())
            DynamicErrorScreen::Say(why);
        else if (!material)
            material = thing.Id();
        UIScreenManager::Redraw();
        return true;
    }
    void OnMainClick() override {
        material = 0;
        Work::OnMainClick();
    }
    void OnMaterialClick() {
        if (this->busy) return;
        SoundManager::PlayButtonTapSFX();
        material = 0;
        UIScreenManager::Redraw();
    }
    void OnHelpBoxClick(bool open) {
        SoundManager::PlayButtonTapSFX();
        optionHelpBox->SetActive(open);
    }
    void Redraw() override {
        if (!this->Main() || !Material()) material = 0;
        Work::Redraw();
        materialSlot->Show(Material());
        materialSlot->SetClickEvent([this] { OnMaterialClick(); });
    }

protected:
    // Returns the reason; empty: `heir` can inherit from `older`.
    virtual std::string WhyCannotInheritFrom(const Thing& heir, const Thing& older) const = 0;
    std::string TextWithoutThing() const override { return "No item selected."; }

    bool IsMaterial(const Thing& thing) const {
        return material && thing.Kind() == this->kind && thing.Id() == material;
    }
    Thing Material() const { return material ? Thing::Find(this->kind, material) : Thing(); }
    Request InheritRequest(int bags, std::map<int, std::string> words = {}) const {
        words.try_emplace(-20, "Invalid data in inventory.");
        return {.script = "Generate_Items/Blacksmith/MakingAccessories/SuccessionProcess",
                .root = "SuccessionProcess",
                .form = {{"mainId", std::to_string(this->id)},
                         {"targetId", std::to_string(material)},
                         {"inventoryType", std::to_string(this->kind)}},
                .bags = bags,
                .words = std::move(words),
                .take = [](const JSONNode& data) { GameInformation::SetPlayerGem(data["dia"].AsInt()); }};
    }

    int material = 0;
};
