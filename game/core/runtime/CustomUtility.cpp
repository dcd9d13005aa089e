#include "game/core/runtime/CustomUtility.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"

void CustomUtility::CopyFields(const Component& from, Component& to) {
    if (from.info != to.info) Fail("a component can only be made equal to one of its class");
    for (const ClassInfo* info = from.info; info; info = info->base)
        for (auto& field : info->fields)
            if (field.type->assign)
                field.type->assign(field.In(info->fieldOffsetBase(&to)),
                                   field.In(info->fieldOffsetBase(&const_cast<Component&>(from))));
}

namespace Util {

static Ref<Node> FindActive(Ref<Node> from, std::string_view name) {
    if (!from || !from->Active()) return {};
    if (from->name == name) return from;
    for (int i = 0; i < from->ChildCount(); i++)
        if (Ref<Node> found = FindActive(from->Child(i), name)) return found;
    return {};
}

Ref<Node> FindGetChildObject(Ref<Node> from, std::string_view name) {
    Ref<Node> found = FindActive(from, name);
    if (!found) Log(std::string(name) + " is Get Null");
    return found;
}

void ReleaseList_GameObject(List<Ref<Node>>& objects) {
    for (auto& object : objects)
        if (object) object->Destroy();
    objects.clear();
}

void SetListInt_IntArrayFromStringArr(const List<std::string>& texts, List<int>& numbers) {
    for (auto& text : texts) {
        double number = ToDoubleOr0(text);
        numbers.Add(number == std::trunc(number) && std::fabs(number) < 2147483648.0 ? ToInt(number) : 0);
    }
}
void SetListInt_longArrayFromStringArr(const List<std::string>& texts, List<std::int64_t>& numbers) {
    for (auto& text : texts) {
        std::int64_t number = 0;
        try {
            number = ParseLong(text);
        } catch (const Failure&) {  // the text is no number: 0 is added
        }
        numbers.Add(number);
    }
}
void SetListInt_doubleArrayFromStringArr(const List<std::string>& texts, List<double>& numbers) {
    for (std::string text : texts) {
        std::erase(text, ',');  // commas between thousands
        numbers.Add(ToDoubleOr0(text));
    }
}

Ref<Node> Add(Ref<Node> object, EAddComponent component) {
    if (component == EAddComponent::IMAGE) object->Add<Image>();
    if (component == EAddComponent::TEXT) object->Add<Text>();
    return object;
}
Ref<Node> Create(const Ref<Node>& parent, EAddComponent component) {
    return Add(Node::Create("Object", parent), component);
}

}  // namespace Util
