// Stores whole records in the phone's settings; small helpers used all over the game.
#pragma once
#include <set>

#include "engine/core/ClassInfo.h"
#include "engine/core/Node.h"
#include "engine/data/Settings.h"
#include "game/core/Game.h"

namespace CustomUtility {

// Stores the record as JSON text under the key. Renaming its fields would make stored records unreadable.
template <class T>
bool Save(std::string_view key, const T& data) {
    Settings::SetText(key, ToJson(data));
    return true;
}
template <class T>
std::optional<T> Load(std::string_view key) {  // returns nothing if the record is missing or damaged
    T data;
    return Settings::Has(key) && FromJson(data, Settings::GetText(key)) ? std::optional<T>(data) : std::nullopt;
}
template <class T>
std::string GetJsonSerializableString(const T& data) {
    return ToJson(data);
}

// The first component of class T on the object, below it or above it; null if there is none.
template <class T>
Ref<T> GetComponent(const Ref<Node>& object) {
    if (!object) return {};
    Ref<T> found = object->GetInChildren<T>();
    return found ? found : object->GetInParents<T>();
}

// CopyComponent gives the object a component of that class, if it has none, and copies into it all fields that the
// class lists in FIELDS.
void CopyFields(const Component& from, Component& to);
template <class T>
Ref<T> CopyComponent(const Ref<T>& component, const Ref<Node>& object) {
    Ref<T> copy = object->GetOrAdd<T>();
    CopyFields(*component.Get(), *copy.Get());
    return copy;
}

// Full addresses of the requests in flight: a second identical one is dropped.
inline std::set<std::string> g_setURL;

}  // namespace CustomUtility

namespace Util {

// Returns the first active object of that name at or below this one. If there is none, returns null and logs that.
Ref<Node> FindGetChildObject(Ref<Node> from, std::string_view name);
void ReleaseList_GameObject(List<Ref<Node>>& objects);  // destroys them and empties the list
// Each appends the texts' numbers to the list, 0 for a text that is no number.
void SetListInt_IntArrayFromStringArr(const List<std::string>& texts, List<int>& numbers);
void SetListInt_longArrayFromStringArr(const List<std::string>& texts, List<std::int64_t>& numbers);
void SetListInt_doubleArrayFromStringArr(const List<std::string>& texts, List<double>& numbers);

enum class EAddComponent { IMAGE, TEXT, END };  // END: no component
Ref<Node> Add(Ref<Node> object, EAddComponent component = EAddComponent::END);
Ref<Node> Create(const Ref<Node>& parent, EAddComponent component = EAddComponent::END);  // a new object below `parent`

}  // namespace Util
