// Reads XML files.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class XmlNode {  // copies share the document; a missing child is an empty node
public:
    // Returns the top element. Throws if the text is damaged; the message then names `source`.
    static XmlNode Parse(std::string_view text, std::string_view source = "the XML");
    explicit operator bool() const;
    std::string Name() const;
    std::string Text() const;
    std::string Attribute(const std::string& name) const;
    XmlNode operator[](const std::string& child) const;  // the first child of that name
    std::vector<XmlNode> Children() const;

private:
    std::shared_ptr<void> document;
    void* node = nullptr;
};

}  // namespace engine
