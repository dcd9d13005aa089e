// Four panels, each with a question about a gem socket of the piece in the item window. Nothing opens them any more:
// the socket's panel now uses the general panel for questions. Code that opens one of these must set `gemSlotIndex` and
// `gemStoneID` first.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/net/Ask.h"

class GemQuestionScreen : public BenchScreen {
public:
    int gemSlotIndex = 0, gemStoneID = 0;  // the socket's number, from 0; the gem in it, or the gem to put in
    void OnYesButtonClick();

protected:
    virtual TaskOf<Answer> Change(int kind, int id) const = 0;
    virtual const char* Success() const = 0;
    virtual bool CanChangeGem() const { return true; }  // false: it cannot be changed, and the player was told why

private:
    Task ApplyChange();
};

class UnlockConfirmationScreen : public GemQuestionScreen {
    TaskOf<Answer> Change(int kind, int id) const override;
    const char* Success() const override { return "Gemstone slot unlocked successfully"; }
};
class AddGemStoneConfirmationScreen : public GemQuestionScreen {
public:
    int gemStoneFragmentID = 0;  // the material that the gem is made of

private:
    TaskOf<Answer> Change(int kind, int id) const override;
    const char* Success() const override { return "Gemstone added successfully"; }
};
class UpgradeGemstoneConfirmationScreen : public GemQuestionScreen {
    TaskOf<Answer> Change(int kind, int id) const override;
    const char* Success() const override { return "Gemstone upgraded successfully"; }
};
class GemStoneRemovalConfirmationScreen : public GemQuestionScreen {
public:
    int gemRequirement = 20;  // diamonds that the player must have

private:
    TaskOf<Answer> Change(int kind, int id) const override;
    const char* Success() const override { return "Gemstone removed successfully"; }
    bool CanChangeGem() const override;
};
