// Lists which fields and operations of a class can be reached by name. These lines stand in the class's .cpp:
//
// clang-format off
//   FIELDS(FriendListScreen, ListScreen, searchBar, searchField)  // .ui templates fill these fields, copies keep them
//   CALLS(FriendListScreen, OnSearchButtonClick)                  // for buttons, clips and delayed calls
//   PEER_CALLS(Puppet, (Hit, int), (Hit, int, std::string))       // what another player's game may call
//   OWNER_CALLS(SpeechBubble, SendChatBubbleMessage)              // what only the game of the object's owner may call
//   RECORD(StoryPlaying, area, number, timing, classJob)          // a record that JSON holds with all its fields
//   PART_RECORD(Party, number, type, name, members)               // a record that JSON holds with only these fields
// clang-format on
//
// Nothing else can be reached by name. A component class is found by its name once it has a FIELDS line, which may list
// no field. The C++ type of a field decides what a .ui template can put into it.
#pragma once
#include <array>
#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/ForEach.h"
#include "engine/core/Value.h"

namespace engine {

class JSONNode;
class Node;
struct ClassInfo;

// How a field of one C++ type is copied, filled and written by code that does not know the type.
struct FieldType {
    enum class Kind { Value, Object, List, Record };
    Kind kind = Kind::Value;
    void (*assign)(void* to, const void* from) = nullptr;
    // For Kind::Value: fills the field from the text of a .ui template; returns false if the text does not fit.
    bool (*parse)(void* field, std::string_view text) = nullptr;
    // For Kind::Object: makes the field refer to the widget or, if its class is a component, to the widget's component
    // of that class; returns false if there is none.
    bool (*bind)(void* field, Node& widget) = nullptr;
    void (*clear)(void* field) = nullptr;  // for Kind::Object: makes the reference empty
    // Called when a tree of nodes is copied: if the field refers to an object of that tree, makes it refer to the
    // object's copy.
    void (*remapReferenceToCopy)(void* field) = nullptr;
    void (*write)(const void* field, std::string& json) = nullptr;
    void (*read)(void* field, const JSONNode& node) = nullptr;
    const FieldType* element = nullptr;  // for Kind::List: the type of its elements
    std::size_t (*count)(const void* list) = nullptr;
    void* (*at)(void* list, std::size_t index) = nullptr;
    bool (*resize)(void* list, std::size_t count) = nullptr;  // returns false if it is a fixed array that is too short
    const ClassInfo* record = nullptr;
};

struct Field {
    std::string_view name;
    std::size_t offset;
    const FieldType* type;
    void* In(void* object) const { return static_cast<char*>(object) + offset; }
    const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

struct Operation {
    std::string_view name;
    int argumentCount;
    void (*call)(Component& on, std::span<const Value> arguments);
    bool (*fits)(std::span<const Value> arguments);  // whether the arguments fit the parameters
};

struct ClassInfo {
    std::string_view name;
    Component* (*create)() = nullptr;
    enum Overrides { Frame = 1, Fixed = 2, Late = 4, TriggerEnter = 8, TriggerStay = 16, TriggerExit = 32 };
    int overrides = 0;
    // Filled by the macros FIELDS, CALLS, PEER_CALLS and OWNER_CALLS:
    const ClassInfo* base = nullptr;
    std::span<const Field> fields;
    std::span<const Operation> calls, peerCallableOperations, ownerCallableOperations;
    void* (*fieldOffsetBase)(Component*) = nullptr;  // the address that `Field::offset` counts from

    // Also searches the base classes. Returns null if there is no such field.
    const Field* FindField(std::string_view name) const;
    const Operation* FindOperation(std::string_view name, int argumentCount = -1) const;
    const Operation* FindPeerCallableOperation(std::string_view name, std::span<const Value> arguments,
                                               bool byOwner) const;
    bool Is(const ClassInfo& other) const;
};

// Finds a component class that has a FIELDS line; null if there is none of that name.
const ClassInfo* FindClass(std::string_view name);

namespace detail {
template <class T>
constexpr std::string_view TypeName() {
    std::string_view text = __PRETTY_FUNCTION__;
    auto start = text.find("T = ") + 4;
    text = text.substr(start, text.rfind(']') - start);
    auto colon = text.find('<') == text.npos ? text.rfind(':') : text.npos;
    return colon == text.npos ? text : text.substr(colon + 1);
}

template <class T, class Plain>
constexpr bool overridden = !std::same_as<T, Plain>;

template <class T>
constexpr ClassInfo MakeClassInfo() {
    ClassInfo info{TypeName<T>()};
    if constexpr (std::derived_from<T, Component>) {
        using Plain = void (Component::*)();
        using Trigger = void (Component::*)(Shape&);
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
            info.create = [] { return static_cast<Component*>(new T); };
        if constexpr (overridden<decltype(&T::OnFrame), Plain>) info.overrides |= ClassInfo::Frame;
        if constexpr (overridden<decltype(&T::OnFixedStep), Plain>) info.overrides |= ClassInfo::Fixed;
        if constexpr (overridden<decltype(&T::OnLateFrame), Plain>) info.overrides |= ClassInfo::Late;
        if constexpr (overridden<decltype(&T::OnTriggerEnter), Trigger>) info.overrides |= ClassInfo::TriggerEnter;
        if constexpr (overridden<decltype(&T::OnTriggerStay), Trigger>) info.overrides |= ClassInfo::TriggerStay;
        if constexpr (overridden<decltype(&T::OnTriggerExit), Trigger>) info.overrides |= ClassInfo::TriggerExit;
        info.fieldOffsetBase = [](Component* component) { return static_cast<void*>(static_cast<T*>(component)); };
    }
    return info;
}
void Register(ClassInfo& info);
}  // namespace detail

template <class T>
inline constinit ClassInfo classInfo = detail::MakeClassInfo<T>();

// --- Field types. Other types of the engine, such as Sprite, specialise FieldTraits in their own headers.

template <class T>
struct FieldTraits;

template <class T>
inline constexpr FieldType fieldType = FieldTraits<T>::Make();

namespace detail {
void WriteText(std::string& json, std::string_view text);
void WriteNumber(std::string& json, double number);
void WriteNumber(std::string& json, float number);
void WriteNumber(std::string& json, std::int64_t number);
bool ParseNumber(std::string_view text, double& number);
double ReadNumber(const JSONNode& node);
std::int64_t ReadInteger(const JSONNode& node);
std::string ReadText(const JSONNode& node);
void WriteField(const FieldType& type, const void* field, std::string& json);
void ReadField(const FieldType& type, void* field, const JSONNode& node);
bool ParseNumberList(std::string_view text, float* numbers, int count);
bool ParseColor(std::string_view text, Color& color);

template <class T>
constexpr FieldType MakeFieldType(FieldType::Kind kind) {
    FieldType type{kind};
    type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    return type;
}

template <class E, int Low, int... Is>
std::string_view EnumNameInRange(int value, std::integer_sequence<int, Is...>);
}  // namespace detail

// Only enumerators with values from -8 to 247 have a name here. For other values EnumName returns "", and ParseEnum
// reads only the number.
template <class E>
std::string_view EnumName(E value);
template <class E>
bool ParseEnum(std::string_view text, E& value);  // reads a name or a number; false if the text is neither

template <Number T>
struct FieldTraits<T> {
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<T>(FieldType::Kind::Value);
        type.parse = [](void* field, std::string_view text) {
            T& value = *static_cast<T*>(field);
            if constexpr (std::is_enum_v<T>)
                return ParseEnum(text, value);
            else {
                if constexpr (std::same_as<T, bool>)
                    if (text == "true" || text == "false") {
                        value = text == "true";
                        return true;
                    }
                double number;
                if (!detail::ParseNumber(text, number)) return false;
                if constexpr (std::integral<T>)
                    value = T(ToLong(number));
                else
                    value = T(number);
                return true;
            }
        };
        type.write = [](const void* field, std::string& json) {
            T value = *static_cast<const T*>(field);
            if constexpr (std::same_as<T, bool>)
                json += value ? "true" : "false";
            else if constexpr (std::floating_point<T>)
                detail::WriteNumber(json, value);
            else
                detail::WriteNumber(json, std::int64_t(value));
        };
        type.read = [](void* field, const JSONNode& node) {
            T& value = *static_cast<T*>(field);
            if constexpr (std::same_as<T, bool>)
                value = detail::ReadText(node) == "true" || detail::ReadNumber(node) != 0;
            else if constexpr (std::floating_point<T>)
                value = T(detail::ReadNumber(node));
            else
                value = T(detail::ReadInteger(node));
        };
        return type;
    }
};

template <>
struct FieldTraits<std::string> {
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<std::string>(FieldType::Kind::Value);
        type.parse = [](void* field, std::string_view text) {
            *static_cast<std::string*>(field) = text;
            return true;
        };
        type.write = [](const void* field, std::string& json) {
            detail::WriteText(json, *static_cast<const std::string*>(field));
        };
        type.read = [](void* field, const JSONNode& node) {
            *static_cast<std::string*>(field) = detail::ReadText(node);
        };
        return type;
    }
};

template <class T, int Count>
struct PointFieldTraits {  // a .ui template writes it as "1,2,3"; a record in JSON cannot hold it
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<T>(FieldType::Kind::Value);
        type.parse = [](void* field, std::string_view text) {
            return detail::ParseNumberList(text, static_cast<float*>(field), Count);
        };
        return type;
    }
};
template <>
struct FieldTraits<Vec2> : PointFieldTraits<Vec2, 2> {};
template <>
struct FieldTraits<Vec3> : PointFieldTraits<Vec3, 3> {};
template <>
struct FieldTraits<Box> : PointFieldTraits<Box, 4> {};  // in a .ui template: left, bottom, right, top
template <>
struct FieldTraits<Color> {  // in a .ui template: "#RRGGBB" or "#RRGGBBAA"
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<Color>(FieldType::Kind::Value);
        type.parse = [](void* field, std::string_view text) {
            return detail::ParseColor(text, *static_cast<Color*>(field));
        };
        return type;
    }
};

template <class T>
struct FieldTraits<Ref<T>> {
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<Ref<T>>(FieldType::Kind::Object);
        type.bind = [](void* field, Node& widget) {
            auto& ref = *static_cast<Ref<T>*>(field);
            if constexpr (std::same_as<T, Node>)
                ref = Ref<T>(&widget);
            else
                ref = FindComponentIn(widget);
            return bool(ref);
        };
        type.clear = [](void* field) { *static_cast<Ref<T>*>(field) = {}; };
        type.remapReferenceToCopy = [](void* field) {
            auto& ref = *static_cast<Ref<T>*>(field);
            if (T* old = ref.Get())
                if (old->copy) ref = Ref<T>(static_cast<T*>(old->copy));
        };
        return type;
    }

private:
    template <class N>
    static Ref<T> FindComponentIn(N& widget) {
        return widget.template Get<T>();
    }
};

template <class L, class T>
struct ListFieldTraits {
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<L>(FieldType::Kind::List);
        type.element = &fieldType<T>;
        type.count = [](const void* list) { return std::size_t(std::size(*static_cast<const L*>(list))); };
        type.at = [](void* list, std::size_t index) -> void* { return std::data(*static_cast<L*>(list)) + index; };
        type.resize = [](void* list, std::size_t count) {
            if constexpr (requires(L & l) { l.resize(count); }) {
                static_cast<L*>(list)->resize(count);
                return true;
            } else
                return count <= std::size(*static_cast<L*>(list));
        };
        return type;
    }
};
template <class T>
requires(!std::same_as<T, bool>) struct FieldTraits<std::vector<T>> : ListFieldTraits<std::vector<T>, T> {
};
template <class T>
requires(!std::same_as<T, bool>) struct FieldTraits<List<T>> : ListFieldTraits<List<T>, T> {
};
template <class T, std::size_t N>
struct FieldTraits<std::array<T, N>> : ListFieldTraits<std::array<T, N>, T> {};

template <class T>
requires std::is_class_v<T>
struct FieldTraits<T> {  // a record with a RECORD line of its own
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<T>(FieldType::Kind::Record);
        type.record = &classInfo<T>;
        return type;
    }
};

// ToJson writes the fields of a record, or of a list of records, in the order of the RECORD line. FromJson reads them
// by name; a field that the JSON lacks keeps its value.
template <class T>
std::string ToJson(const T& record) {
    std::string json;
    detail::WriteField(fieldType<T>, &record, json);
    return json;
}
template <class T>
void FromJson(T& record, const JSONNode& node) {
    detail::ReadField(fieldType<T>, &record, node);
}
// Returns false if the text is not valid JSON, or is not an object (for a list of records: not an array).
bool ReadJson(const FieldType& type, void* record, std::string_view text);
template <class T>
bool FromJson(T& record, std::string_view text) {
    return ReadJson(fieldType<T>, &record, text);
}

// --- What the macros FIELDS, CALLS and RECORD expand to

namespace detail {
template <class A>
using OwnedArgument = std::conditional_t<std::same_as<std::decay_t<A>, std::string_view>, std::string, std::decay_t<A>>;
template <auto Method>
struct Caller;
template <class C, class R, class... A, R (C::*Method)(A...)>
struct Caller<Method> {
    static constexpr int count = sizeof...(A);
    static bool Fits(std::span<const Value> values) {
        if (values.size() < sizeof...(A)) return false;
        try {
            [&]<std::size_t... I>(std::index_sequence<I...>) {
                (void)std::tuple<OwnedArgument<A>...>{Convert<OwnedArgument<A>>(values[I])...};
            }
            (std::index_sequence_for<A...>());
            return true;
        } catch (const Failure&) {
            return false;
        }
    }
    static void Call(Component& on, std::span<const Value> values) {
        if (values.size() < sizeof...(A)) Fail("an operation was called with too few arguments");
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            // All arguments are converted first, so that the function is not called if one of them does not fit.
            std::tuple<OwnedArgument<A>...> arguments{Convert<OwnedArgument<A>>(values[I])...};
            C& self = static_cast<C&>(on);
            if constexpr (std::same_as<R, Task>)
                self.StartTask((self.*Method)(std::get<I>(arguments)...));
            else
                (self.*Method)(std::get<I>(arguments)...);
        }
        (std::index_sequence_for<A...>());
    }
};

struct ClassRegistration {
    ClassRegistration(ClassInfo& info, const ClassInfo* base, std::span<const Field> fields) {
        info.base = base;
        info.fields = fields;
        Register(info);
    }
    ClassRegistration(std::span<const Operation>& list, std::span<const Operation> operations) { list = operations; }
};

// Converts to the type of any field, so that `hasAtLeastFields` can count the fields of a record. It does not convert
// to a base class of the record, so that the fields of the base are counted one by one.
template <class Record>
struct AnyFieldValue {
    template <class T>
    requires(!std::is_base_of_v<T, Record>) operator T() const;
};
template <class Record, std::size_t count>
constexpr bool hasAtLeastFields = []<std::size_t... I>(std::index_sequence<I...>) {
    return requires { Record{(void(I), AnyFieldValue<Record>())...}; };
}
(std::make_index_sequence<count>());
}  // namespace detail

#define ENGINE_JOIN2(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN2(a, b)
#define ENGINE_FIELD(Class, field) \
    ::engine::Field{#field, offsetof(Class, field), &::engine::fieldType<decltype(Class::field)>},
#define ENGINE_OPERATION(name, method)                                                                         \
    ::engine::Operation{name, ::engine::detail::Caller<method>::count, ::engine::detail::Caller<method>::Call, \
                        ::engine::detail::Caller<method>::Fits},
// Most operations are listed by name; an overloaded one as (Name, int, float), once for each overload.
#define ENGINE_CALL(Class, operation) ENGINE_JOIN(ENGINE_CALL_, ENGINE_IN_PARENS(operation))(Class, operation)
#define ENGINE_CALL_0(Class, operation) ENGINE_OPERATION(#operation, &Class::operation)
#define ENGINE_CALL_1(Class, form) ENGINE_FORM(Class, ENGINE_OPEN form)
#define ENGINE_FORM(Class, ...) ENGINE_FORM2(Class, __VA_ARGS__)
#define ENGINE_FORM2(Class, operation, ...) \
    ENGINE_OPERATION(#operation, (static_cast<void (Class::*)(__VA_ARGS__)>(&Class::operation)))
#define ENGINE_OPEN(...) __VA_ARGS__
#define ENGINE_PROBE(...) ~, 1
#define ENGINE_SECOND(first, second, ...) second
#define ENGINE_SECOND_OF(...) ENGINE_SECOND(__VA_ARGS__)
#define ENGINE_IN_PARENS(item) ENGINE_SECOND_OF(ENGINE_PROBE item, 0, 0)

#define ENGINE_FIELDS(Class, Base, Id, ...)                                                            \
    static constexpr auto ENGINE_JOIN(fields, Id) =                                                    \
        std::to_array<::engine::Field>({FOR_EACH(ENGINE_FIELD, Class, __VA_ARGS__)::engine::Field{}}); \
    static const ::engine::detail::ClassRegistration ENGINE_JOIN(listed, Id)(                          \
        ::engine::classInfo<Class>, Base,                                                              \
        std::span(ENGINE_JOIN(fields, Id)).first(ENGINE_JOIN(fields, Id).size() - 1));
#define FIELDS(Class, Base, ...) ENGINE_FIELDS(Class, &::engine::classInfo<Base>, __COUNTER__, __VA_ARGS__)
#define PART_RECORD(Class, ...) ENGINE_FIELDS(Class, nullptr, __COUNTER__, __VA_ARGS__)
#define RECORD(Class, ...) ENGINE_RECORD(Class, __COUNTER__, __VA_ARGS__)
#define ENGINE_RECORD(Class, Id, ...)                                                              \
    ENGINE_FIELDS(Class, nullptr, Id, __VA_ARGS__)                                                 \
    static_assert(::engine::detail::hasAtLeastFields<Class, ENGINE_JOIN(fields, Id).size() - 1> && \
                      !::engine::detail::hasAtLeastFields<Class, ENGINE_JOIN(fields, Id).size()>,  \
                  "RECORD lists all fields of a plain struct, PART_RECORD those that are to be kept");

#define ENGINE_OPERATIONS(Class, list, Id, ...)                                                               \
    static constexpr auto ENGINE_JOIN(operations, Id) =                                                       \
        std::to_array<::engine::Operation>({FOR_EACH(ENGINE_CALL, Class, __VA_ARGS__)});                      \
    static const ::engine::detail::ClassRegistration ENGINE_JOIN(listed, Id)(::engine::classInfo<Class>.list, \
                                                                             ENGINE_JOIN(operations, Id));
#define CALLS(Class, ...) ENGINE_OPERATIONS(Class, calls, __COUNTER__, __VA_ARGS__)
#define PEER_CALLS(Class, ...) ENGINE_OPERATIONS(Class, peerCallableOperations, __COUNTER__, __VA_ARGS__)
#define OWNER_CALLS(Class, ...) ENGINE_OPERATIONS(Class, ownerCallableOperations, __COUNTER__, __VA_ARGS__)

// --- Enum names

namespace detail {
template <class E, E value>
constexpr std::string_view EnumeratorName() {
    std::string_view text = __PRETTY_FUNCTION__;
    auto start = text.find("value = ") + 8;
    text = text.substr(start, text.rfind(']') - start);
    // If the compiler has written a number instead of a name, no enumerator has this value.
    if (text[0] == '(' || text[0] == '-' || (text[0] >= '0' && text[0] <= '9')) return {};
    auto colon = text.rfind(':');
    return colon == text.npos ? text : text.substr(colon + 1);
}
template <class E>
constexpr auto enumNames = []<std::size_t... I>(std::index_sequence<I...>) {
    return std::array<std::string_view, sizeof...(I)>{
        EnumeratorName<E, __builtin_bit_cast(E, std::underlying_type_t<E>(int(I) - 8))>()...};
}
(std::make_index_sequence<256>());
}  // namespace detail

template <class E>
std::string_view EnumName(E value) {
    auto place = std::int64_t(value) + 8;
    return place < 0 || place >= 256 ? std::string_view() : detail::enumNames<E>[std::size_t(place)];
}
template <class E>
bool ParseEnum(std::string_view text, E& value) {
    if (!text.empty())
        for (std::size_t i = 0; i < 256; i++)
            if (detail::enumNames<E>[i] == text) {
                value = E(int(i) - 8);
                return true;
            }
    double number;
    if (!detail::ParseNumber(text, number)) return false;
    value = E(ToInt(number));
    return true;
}

}  // namespace engine
