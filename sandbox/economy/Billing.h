// The phone's store, which takes the money. Here there is none, so nobody can pay unless a test sets `isPaid`.
#pragma once
#include <functional>
#include <string>

namespace sandbox {

struct Billing {
    // Whether the store gave this receipt for this product. Empty: nobody can pay.
    static inline std::function<bool(const std::string& product, const std::string& receipt)> isPaid;
};

}  // namespace sandbox
