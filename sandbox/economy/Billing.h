// The phone's store, which takes the money. There is none here: who wants to try a purchase answers for it, as tests
// do.
#pragma once
#include <functional>
#include <string>

namespace sandbox {

struct Billing {
    // Whether this receipt is the store's own, for this product. None: nobody can pay.
    static inline std::function<bool(const std::string& product, const std::string& receipt)> isPaid;
};

}  // namespace sandbox
