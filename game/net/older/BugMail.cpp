#include "game/net/older/BugMail.h"

#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "game/core/Settings.h"
#include "game/core/text/Localization.h"

void BugMail::SendEmail(const std::string& message) {
    std::string body = Localization::Localize("Please fill out the contents here.") + "\n" +
                       Localization::Localize("situation") + " : \n\n" +
                       Localization::Localize("Bug Reproduction Method") + " : \n\n\n\n\n________\n" +
                       Format("Device Model : {0}\nDevice OS : {1}\nErrorMessage : {2}\n________", Device::Model(),
                              Device::System(), message);
    Device::OpenUrl("mailto:" + GameSettings::Get("bugs.mail") +
                    "?subject=" + Http::Encode(Localization::Localize("Bug report")) + "&body=" + Http::Encode(body));
}
