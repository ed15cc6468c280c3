#include "player/weblog/xmlrpc_protocol.h"

#include "base/base64.h"
#include "base/inifile.h"
#include "platform/text/unicode.h"

using platform::equalsNoCase;
using platform::toWide;

/// A parameter, or a member of a structure.
struct XmlRpcProtocol::Value {
    WSTRING text;
    const char16_t* type = u"string";
    const char16_t* name = nullptr; ///< of a member
    ARRAY<Value> members;
    bool isSecret = false;

    static Value boolean(bool value) { return {value ? u"1" : u"0", u"boolean"}; }
    static Value structure(ARRAY<Value> members) {
        return {.type = u"struct", .members = std::move(members)};
    }

    void write(XMLWRITER& writer, int parent, bool withSecrets) const {
        const int typed = writer.AddElement(writer.AddElement(parent, u"value"), type);
        if (withSecrets || !isSecret)
            writer.AddText(typed, text);
        for (const Value& value : members) {
            const int member = writer.AddElement(typed, u"member");
            writer.AddText(writer.AddElement(member, u"name"), value.name);
            value.write(writer, member, withSecrets);
        }
    }
};

namespace {

/// The blogger methods begin with it. Hardly a server looks at it.
WSTRING applicationKey() {
    return GetIniText(u"Blog", u"AppKey", u"9E4B7A20C5D831F6");
}

/// Down from `node`, by the first child of each name; null when the way ends early.
const XMLNODE* find(const XMLNODE* node, std::initializer_list<const char16_t*> path) {
    for (const char16_t* name : path)
        node = node ? node->FindChild(name) : nullptr;
    return node;
}

const XMLNODE* firstElement(const XMLNODE& parent) {
    for (const XMLNODE& child : parent.children)
        if (child.name != u"#text")
            return &child;
    return nullptr;
}

const XMLNODE* findMember(const XMLNODE* value, const char16_t* name) {
    if (const XMLNODE* structure = find(value, {u"struct"}))
        for (const XMLNODE& member : structure->children)
            if (const XMLNODE* key = member.FindChild(u"name"); key && key->GetChildText() == name)
                return member.FindChild(u"value");
    return nullptr;
}

bool hasType(const XMLNODE& value, std::u16string_view type) {
    const XMLNODE* typed = firstElement(value);
    return typed && equalsNoCase(typed->name.view(), type);
}

WSTRING textOf(const XMLNODE& value) {
    const XMLNODE* typed = firstElement(value);
    const WSTRING text = (typed ? *typed : value).GetChildText();
    if (!hasType(value, u"base64"))
        return text;
    std::string coded = platform::toUtf8(text.view());
    std::erase_if(coded, [](char c) { return c <= ' '; });
    return toWide(decodeBase64(coded).value_or(""));
}

WSTRING faultText(const XMLNODE& fault) {
    const XMLNODE* value = findMember(fault.FindChild(u"value"), u"faultString");
    if (!value)
        return {};
    const bool isText =
        !firstElement(*value) || hasType(*value, u"string") || hasType(*value, u"base64");
    return isText ? textOf(*value) : WSTRING(u"unknown error");
}

} // namespace

std::optional<ARRAY<BLOG_ENTRY>> XmlRpcProtocol::ListBlogs() {
    const WSTRING& address = exchange_.account().url;
    const auto result =
        call(address, u"blogger.getUsersBlogs", {{applicationKey()}, user(), password()});
    if (!result)
        return {};
    ARRAY<BLOG_ENTRY> blogs;
    const XMLNODE* data = find(&*result, {u"array", u"data"});
    if (!data)
        return blogs;
    for (const XMLNODE& value : data->children) {
        if (value.name != u"value")
            continue;
        const XMLNODE *name = findMember(&value, u"blogName"), *id = findMember(&value, u"blogid");
        if (!name || !id)
            return failAsIncomplete();
        blogs.push_back({textOf(*name), textOf(*id), address, address});
    }
    return blogs;
}

std::optional<WSTRING> XmlRpcProtocol::NewPost(const BLOG_ENTRY& blog, const BlogPost& post) {
    const Value id{blog.Id}, publish = Value::boolean(post.publish);
    const WSTRING date = platform::formatTime(u"yyyyMMdd'T'HH:mm:ss", post.date);
    const auto result =
        dialect_ == Dialect::Blogger
            ? call(blog.PostUrl, u"blogger.newPost",
                   {{applicationKey()}, id, user(), password(), {post.body}, publish})
            : call(blog.PostUrl, u"metaWeblog.newPost",
                   {id, user(), password(),
                    Value::structure({{post.title, u"string", u"title"},
                                      {post.body, u"string", u"description"},
                                      {date, u"dateTime.iso8601", u"dateCreated"}}),
                    publish});
    return result ? std::optional(textOf(*result)) : std::nullopt;
}

std::optional<WSTRING> XmlRpcProtocol::NewMediaObject(const BLOG_ENTRY& blog,
                                                      const BlogFile& file) {
    const Value described =
        Value::structure({{file.name, u"string", u"name"},
                          {file.type, u"string", u"type"},
                          {toWide(encodeBase64(file.bytes)), u"base64", u"bits"}});
    const auto result = call(blog.UploadUrl, u"metaWeblog.newMediaObject",
                             {{blog.Id}, user(), password(), described});
    if (!result)
        return {};
    const XMLNODE* address = hasType(*result, u"struct") ? findMember(&*result, u"url") : &*result;
    if (!address || !firstElement(*result))
        return failAsIncomplete();
    return textOf(*address);
}

std::optional<XMLNODE> XmlRpcProtocol::call(const WSTRING& address, const char16_t* method,
                                            const ARRAY<Value>& parameters) {
    const auto document = [&](bool withSecrets) {
        XMLWRITER writer;
        writer.AddProcessingInstruction(-1, u"xml", kXmlDeclaration);
        const int top = writer.AddElement(-1, u"methodCall");
        writer.AddText(writer.AddElement(top, u"methodName"), method);
        const int list = writer.AddElement(top, u"params");
        for (const Value& parameter : parameters)
            parameter.write(writer, writer.AddElement(list, u"param"), withSecrets);
        return writer.GetData();
    };
    const auto answer = exchange_.Send({.address = address,
                                        .document = document(true),
                                        .contentType = "text/xml",
                                        .withoutPassword = document(false)});
    if (!answer)
        return {};

    XMLREADER reader;
    reader.LoadData(answer->body);
    if (const XMLNODE* fault = find(&reader.GetTree(), {u"methodResponse", u"fault"}))
        return exchange_.failByServer(faultText(*fault));
    const XMLNODE* value = find(firstElement(reader.GetTree()), {u"params", u"param", u"value"});
    if (!value)
        return failAsIncomplete();
    return *value;
}

XmlRpcProtocol::Value XmlRpcProtocol::user() const {
    return {exchange_.account().user};
}

XmlRpcProtocol::Value XmlRpcProtocol::password() const {
    return {.text = exchange_.account().password, .isSecret = true};
}

std::nullopt_t XmlRpcProtocol::failAsIncomplete() {
    return exchange_.fail(E_POINTER, u"The answer is not that of a weblog.");
}
