#pragma once

#include "base/array.h"
#include "base/wstring.h"

#include <string>
#include <string_view>
#include <utility>

/// A node of a document that was read. The document itself is the top one, with the top-level
/// element among its children; text is a node named "#text". Comments and the like are left out,
/// and so is text of white space alone, so that children can be counted.
class XMLNODE {
public:
    WSTRING name;
    WSTRING text; ///< of a text node, unchanged
    ARRAY<std::pair<WSTRING, WSTRING>> attributes;
    ARRAY<XMLNODE> children;

    /// Empty when there is none.
    WSTRING GetAttributeText(const char16_t* attribute) const;
    bool FindAttribute(const char16_t* attribute, WSTRING* value = nullptr) const;
    /// True when it is there and a whole decimal number.
    bool GetAttributeInt(const char16_t* attribute, int* value = nullptr) const;
    /// The first child element of that name, null when there is none.
    const XMLNODE* FindChild(const char16_t* child) const;
    /// The texts directly in it, joined.
    WSTRING GetChildText() const;
};

class XMLREADER {
public:
    /// False when the file is missing or not well-formed; the tree is then empty.
    bool LoadFile(const char16_t* path, WSTRING* error = nullptr);
    /// For a text from the network: also false when it has absurdly many nodes.
    bool LoadData(std::string_view bytes, WSTRING* error = nullptr);
    const XMLNODE& GetTree() const { return tree_; }

private:
    XMLNODE tree_;
};

/// Builds a document. A parent is the index of an element, or -1 for the document.
class XMLWRITER {
public:
    bool Create(); ///< empties it
    void AddProcessingInstruction(int parent, const char16_t* target, const char16_t* data);
    /// -1 for an unknown parent, a name that XML does not allow, or a second top-level element.
    int AddElement(int parent, const char16_t* name);
    void SetAttribute(int element, const char16_t* name, const char16_t* text);
    void SetAttributeInt(int element, const char16_t* name, int value);
    void AddText(int element, const char16_t* text);

    bool Save(const char16_t* path) const;
    /// The document as it is saved, in UTF-8. It has a declaration only when the instruction "xml"
    /// was added.
    std::string GetData() const;

private:
    struct Part {
        int element = -1;   ///< a child element, or
        std::string markup; ///< text or an instruction, ready to be written
    };
    struct Element {
        std::string name;
        ARRAY<std::pair<std::string, std::string>> attributes;
        ARRAY<Part> content;
    };
    ARRAY<Part>* contentOf(int parent);
    void write(const ARRAY<Part>& content, std::string& out) const;

    ARRAY<Part> top_;
    ARRAY<Element> elements_;
};
