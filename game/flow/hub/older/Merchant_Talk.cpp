// What the merchant says can be tapped, too.
#include "game/flow/hub/people/VillagePeople.h"

class Merchant_Talk : public MerchantClickNPC {};
FIELDS(Merchant_Talk, MerchantClickNPC)
