#include "game/items/gems/GemStoneRecycleScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/Reward.h"
#include "game/items/slots/ItemViewer.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicItemCountActionScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(GemStoneRecycleScreen, BenchScreen, buttonImage, countText, slideImage, startButton, itemViewer)
CALLS(GemStoneRecycleScreen, OnChangeMaxCountButtonClick, OnStartButtonClick)

constexpr int fragmentsForOne = 10, firstFragment = 272, lastFragment = 288;
constexpr int times[] = {1, 10, 50};

static bool IsFragment(const Thing& thing) {
    int kind = thing.materialItemData->material_EquipmentID;
    return kind >= firstFragment && kind <= lastFragment;
}

void GemStoneRecycleScreen::OnCreated() {
    itemViewer->onTap = [this](const Thing& stack) { Choose(stack); };
    itemViewer->dimTypeOf = [this](const Thing& stack) {
        return counts.contains(stack.Id()) ? ItemSlotForDim::DimType::MATERIAL : ItemSlotForDim::DimType::NONE;
    };
    itemViewer->dimTextOf = [this](const Thing& stack) {
        auto chosen = counts.find(stack.Id());
        return chosen == counts.end() ? "" : Format("{0} / {1}", chosen->second, stack.Count());
    };
}

int GemStoneRecycleScreen::Chosen() const {
    int sum = 0;
    for (auto& [id, count] : counts) sum += count;
    return sum;
}

void GemStoneRecycleScreen::Redraw() {
    int most = fragmentsForOne * times[buttonIndex];
    countText->text = Format("{0} / {1}", Chosen(), most);
    slideImage->fillAmount = float(Chosen()) / float(most);
    startButton->sprite = Sprites::Find("renewuiresource", Chosen() < most ? "button_grey" : "button_orange");
    for (int i = 0; i < buttonImage.Count(); i++)
        buttonImage[i]->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", i == buttonIndex ? "button_Selected" : "button_SkyBlueEdge");
    itemViewer->Show({{"", InventoryDataHandler::Instance().Things(ItemSlot::Material), IsFragment}});
}

void GemStoneRecycleScreen::Choose(const Thing& stack) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    bool wasChosen = counts.erase(stack.Id());
    if (wasChosen) {  // a second tap lets go of it
        needsRedraw = true;
        return;
    }
    int missing = fragmentsForOne * times[buttonIndex] - Chosen();
    if (missing > 0)
        AskHowMany(stack, std::min(stack.Count(), missing));
    else
        DynamicErrorScreen::Say("No more stone fragments can be added.");
}

void GemStoneRecycleScreen::AskHowMany(const Thing& stack, int most) {
    auto question = UIScreenManager::Instance()->Show("DynamicItemCountActionPanel").As<DynamicItemCountActionScreen>();
    if (!question) return;
    question->SetItem(stack.materialItemData, "Confirm");
    question->SetHeader("Gemstones");
    question->itemMaxCount = most;
    question->SetStartAction([screen = Ref<GemStoneRecycleScreen>(this), question, id = stack.Id()] {
        if (!screen) return;
        screen->counts[id] = question->itemCount;
        screen->needsRedraw = true;
    });
}

void GemStoneRecycleScreen::OnChangeMaxCountButtonClick(int index) {
    SoundManager::PlayButtonTapSFX();
    if (busy || index == buttonIndex) return;
    buttonIndex = index;
    counts.clear();
    needsRedraw = true;
}

void GemStoneRecycleScreen::OnStartButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Chosen() < fragmentsForOne * times[buttonIndex])
        return void(DynamicErrorScreen::Say("There are not enough material."));
    StartTask(Work(Recycle()));
}

Task GemStoneRecycleScreen::Recycle() {
    std::string data;
    for (auto& [id, count] : counts)
        data += (data.empty() ? "" : ",") + std::to_string(id) + ":" + std::to_string(count);
    counts.clear();
    Answer answer = co_await Ask({.script = "Material/recyclingGemstone",
                                  .root = "recyclingGemstone",
                                  .form = {{"data", data}, {"targetCount", std::to_string(times[buttonIndex])}},
                                  .bags = renewInventory::Materials});
    if (!answer) co_return;
    JSONNode list = answer.data["list"];
    List<Reward> all;
    for (int i = 0; i < list.Count(); i++)
        all.Add({.kind = ItemSlot::Material,
                 .name = list[i]["equipmentName"].AsText(),
                 .count = list[i]["targetCount"].AsLong()});
    ShowRewards(all);
}
