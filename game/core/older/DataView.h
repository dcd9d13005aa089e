#pragma once
#include "game/core/runtime/CustomUtility.h"

// What shows an object: its view of the kind U.
template <class U>
struct DataView {
    static Ref<U> GetView(const Ref<Node>& object) { return CustomUtility::GetComponent<U>(object); }
};

// Every error on its way to the caller passes here.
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
