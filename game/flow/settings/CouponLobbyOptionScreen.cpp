// The field for a coupon's code in the settings. What the coupon gives comes by mail.
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"

class CouponLobbyOptionScreen : public Component {
public:
    Ref<InputField> m_pInputField;

    void Upper(const std::string& typed) {
        std::string capitals = typed;
        std::ranges::transform(capitals, capitals.begin(), [](unsigned char letter) { return std::toupper(letter); });
        if (capitals != typed) m_pInputField->SetText(capitals);
    }
    void OnClick() {
        SoundManager::PlayButtonTapSFX();
        StartTask(CorLoadCoupon());
    }
    Task CorLoadCoupon() {
        if (co_await Ask({.script = "Mail/renew_Input_CouponNumber",
                          .root = "coupon",
                          .form = {{"couponNO", m_pInputField->text}},
                          .words = {{-141, "Just can one time use same type"},
                                    {-140, "Wrong Number.\\nPlease check number"},
                                    {-139, "Already used it.\\nPlease check number"}}})) {
            m_pInputField->SetText("");  // for the next code
            DynamicErrorScreen::Say("Check Mail Box");
        }
    }
};
FIELDS(CouponLobbyOptionScreen, Component, m_pInputField)
CALLS(CouponLobbyOptionScreen, Upper, OnClick)
