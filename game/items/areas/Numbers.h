// Makes the fields of a request's form from names and whole numbers.
#pragma once
#include "game/net/Ask.h"

inline FormFields Numbers(std::initializer_list<std::pair<const char*, std::int64_t>> fields) {
    FormFields form;
    for (auto& [name, value] : fields) form.emplace_back(name, std::to_string(value));
    return form;
}
