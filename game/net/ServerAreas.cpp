// What all implementations of an area share.
#include "game/net/ServerAreas.h"

#include "engine/data/Format.h"
#include "game/core/text/Localization.h"

std::string Guild_Instance::DateCalculation(const std::string& Date) {
    TimeSpan ago = DateTime::Now() - DateTime::Parse(Date);
    int days = ago.Days(), number = ago.Minutes();
    const char* key = "{0} minutes ago";
    if (days > 30)
        key = "{0} months ago", number = days / 30;
    else if (days > 7)
        key = "{0} weeks ago", number = days / 7;
    else if (days > 0)
        key = "{0} days ago", number = days;
    else if (ago.Hours() > 0)
        key = "{0} hours ago", number = ago.Hours();
    return Localization::Localize("LastLogin") + " : " + Format(Localization::Localize(key), number);
}
