#include "engine/data/Xml.h"

#include <pugixml.hpp>

#include "engine/core/Base.h"

namespace engine {

static pugi::xml_node Of(void* node) { return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node)); }

XmlNode XmlNode::Parse(std::string_view text, std::string_view source) {
    auto document = std::make_shared<pugi::xml_document>();
    auto result = document->load_buffer(text.data(), text.size());
    if (!result) Fail(std::string(source) + " is damaged: " + result.description());
    XmlNode top;
    top.node = document->document_element().internal_object();
    top.document = document;
    return top;
}
XmlNode::operator bool() const { return node; }
std::string XmlNode::Name() const { return Of(node).name(); }
std::string XmlNode::Text() const { return Of(node).text().get(); }
std::string XmlNode::Attribute(const std::string& name) const { return Of(node).attribute(name.c_str()).value(); }
XmlNode XmlNode::operator[](const std::string& child) const {
    XmlNode found = *this;
    found.node = Of(node).child(child.c_str()).internal_object();
    return found;
}
std::vector<XmlNode> XmlNode::Children() const {
    std::vector<XmlNode> all;
    for (auto child : Of(node).children())
        if (child.type() == pugi::node_element) {
            all.push_back(*this);
            all.back().node = child.internal_object();
        }
    return all;
}

}  // namespace engine
