/*
 * Lets pugixml parse the text, then copies its tree recursively into elements that own their
 * strings, so the result does not depend on the parser's document. Extra checks during the copy
 * refuse a second root and repeated attributes. Errors end in Fail, which turns an offset into a
 * line number.
 */
#include "engine/data/xml.h"

#include "engine/data/text.h"

#include <pugixml.hpp>

namespace {

// Keeps only views of the text and the file name, so both must outlive it. ParseXml uses it within
// a single expression.
class Reader {
public:
    Reader(std::string_view text, std::string_view file) : text_(text), file_(file) {}

    XmlElement Read() {
        pugi::xml_document document;
        auto result = document.load_buffer(text_.data(), text_.size());
        if (!result) Fail(result.offset, result.description());
        auto root = document.document_element();
        // pugixml accepts several elements at the top level. Comments after the root are still
        // allowed, since only element nodes count.
        for (auto next = root.next_sibling(); next; next = next.next_sibling())
            if (next.type() == pugi::node_element) Fail(next.offset_debug(), "more than one document element");
        return Element(root);
    }

private:
    XmlElement Element(const pugi::xml_node& node) {
        XmlElement element{node.name(), {}, {}, Line(node.offset_debug())};
        for (auto& attribute : node.attributes()) {
            // Looks among the attributes copied so far, because pugixml itself keeps duplicates.
            if (element.Attribute(attribute.name()))
                Fail(node.offset_debug(), Format("there are two attributes {0}", attribute.name()));
            element.attributes.emplace_back(attribute.name(), attribute.value());
        }
        for (auto& child : node.children())
            if (child.type() == pugi::node_element) element.children.push_back(Element(child));
        return element;
    }

    int Line(ptrdiff_t offset) const {
        auto end = text_.begin() + std::clamp<ptrdiff_t>(offset, 0, static_cast<ptrdiff_t>(text_.size()));
        return 1 + static_cast<int>(std::count(text_.begin(), end, '\n'));
    }
    [[noreturn]] void Fail(ptrdiff_t offset, std::string_view reason) const {
        throw DataError(Format("{0}:{1}: {2}", file_, Line(offset), reason));
    }

    std::string_view text_, file_;
};

} // namespace

const std::string* XmlElement::Attribute(std::string_view name) const {
    for (auto& [key, value] : attributes)
        if (key == name) return &value;
    return nullptr;
}

XmlElement ParseXml(std::string_view text, std::string_view file) { return Reader(text, file).Read(); }
