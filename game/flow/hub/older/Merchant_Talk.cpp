// The merchant's speech bubble can be tapped like the merchant.
#include "game/flow/hub/people/VillagePeople.h"

class Merchant_Talk : public MerchantClickNPC {};
FIELDS(Merchant_Talk, MerchantClickNPC)
