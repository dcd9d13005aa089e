// The active buffs as a row of icons with the time they have left. Touching an icon shows what the buff does.
#pragma once
#include "engine/ui/Control.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"

class BuffDescriptionUI : public Component {
public:
    Ref<Text> text;
    void ShowDiscription(const Node& icon, const std::string& description);
    void HideDiscription() { node->SetActive(false); }
    void HideOnceRead();  // after a short tap the words stay for a moment

private:
    Task HideLater(double seconds);
    double since = 0;  // when they were shown
    TaskHandle hiding;
};

class BossBuffIcon : public Control {  // the icon of a buff that a raid's boss has
public:
    Ref<Image> iconImage;
    Ref<BuffDescriptionUI> descriptionUI;
    void SetString(std::string_view str);
    void OnFirstFrame() override;

    int HandledEvents() const override { return Down | Up | Exit; }
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override { descriptionUI->HideOnceRead(); }
    void OnExit(Pointer&) override { descriptionUI->HideOnceRead(); }
    void OnDisabled() override;

protected:
    virtual std::string Description() const { return content; }

private:
    std::string content;
};

class BuffIcon : public BossBuffIcon {
public:
    Ref<Text> durationText;
    void Show(const Buff& shown);
    void OnFirstFrame() override {}
    static std::string GetTimeString(int seconds);

protected:
    std::string Description() const override;

private:
    Buff buff;
};

class BuffUI : public Component {
public:
    List<Ref<BuffIcon>> buffIconList;
    void OnCreated() override;
    void OnFirstFrame() override { Draw(); }
    void Draw();
};
