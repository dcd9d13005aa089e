#pragma once
#include "game/core/runtime/CustomUtility.h"

// Finds the component of class U that shows an object.
template <class U>
struct DataView {
    static Ref<U> GetView(const Ref<Node>& object) { return CustomUtility::GetComponent<U>(object); }
};

// Calls a function. If it throws, EditorDebug gets the exception first, then the caller does.
struct TryCatch {
    static void EditorDebug(const std::exception&) {}
    static decltype(auto) Try(auto&& call, auto&&... arguments) {
        try {
            return std::invoke(std::forward<decltype(call)>(call), std::forward<decltype(arguments)>(arguments)...);
        } catch (const std::exception& error) {
            EditorDebug(error);
            throw;
        }
    }
};
