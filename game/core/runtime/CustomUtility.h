// Whole records in the phone's settings, and small helpers used all over the game.
#pragma once
#include <set>

#include "engine/core/ClassInfo.h"
#include "engine/core/Node.h"
#include "engine/data/Settings.h"
#include "game/core/Game.h"

namespace CustomUtility {

// The record's JSON text under the key. Its field names are the format: earlier runs must stay readable.
template <class T>
bool Save(std::string_view key, const T& data) {
    Settings::SetText(key, ToJson(data));
    return true;
}
template <class T>
std::optional<T> Load(std::string_view key) {  // none if there is none or it cannot be read
    T data;
    return Settings::Has(key) && FromJson(data, Settings::GetText(key)) ? std::optional<T>(data) : std::nullopt;
}
template <class T>
std::string GetJsonSerializableString(const T& data) {
    return ToJson(data);
}

// The first one on, below or above the object; none if there is none.
template <class T>
Ref<T> GetComponent(const Ref<Node>& object) {
    if (!object) return {};
    Ref<T> found = object->GetInChildren<T>();
    return found ? found : object->GetInParents<T>();
}

// Gives the object a component like that one, or makes its own one equal: in all listed fields.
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

// The first active object of that name at or below this one; says so in the log if there is none.
Ref<Node> FindGetChildObject(Ref<Node> from, std::string_view name);
void ReleaseList_GameObject(List<Ref<Node>>& objects);  // destroys them and empties the list
// Each text as a number, 0 for what is none, behind one another in the list.
void SetListInt_IntArrayFromStringArr(const List<std::string>& texts, List<int>& numbers);
void SetListInt_longArrayFromStringArr(const List<std::string>& texts, List<std::int64_t>& numbers);
void SetListInt_doubleArrayFromStringArr(const List<std::string>& texts, List<double>& numbers);

enum class EAddComponent { IMAGE, TEXT, END };  // END: nothing
Ref<Node> Add(Ref<Node> object, EAddComponent component = EAddComponent::END);
Ref<Node> Create(const Ref<Node>& parent, EAddComponent component = EAddComponent::END);  // a new one below it

}  // namespace Util
