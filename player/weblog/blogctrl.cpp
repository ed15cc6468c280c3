#include "player/weblog/blogctrl.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/xml/tree.h"
#include "player/weblog/atom_protocol.h"
#include "player/weblog/blog_tools.h"
#include "player/weblog/xmlrpc_protocol.h"

namespace QZBLOGCTRL1 {
namespace {

std::unique_ptr<BlogProtocol> makeProtocol(int apiType, BlogExchange& exchange) {
    switch (apiType) {
    case kBlogApiBlogger:
        return std::make_unique<XmlRpcProtocol>(exchange, XmlRpcProtocol::Dialect::Blogger);
    case kBlogApiMetaWeblog:
    case kBlogApiMetaWeblog2:
        return std::make_unique<XmlRpcProtocol>(exchange, XmlRpcProtocol::Dialect::MetaWeblog);
    case kBlogApiAtom:
        return std::make_unique<AtomProtocol>(exchange);
    default:
        return nullptr;
    }
}

WSTRING pictureTypeOf(std::string_view bytes) {
    constexpr std::pair<std::string_view, const char16_t*> kBeginnings[] = {
        {"\xFF\xD8\xFF", u"image/jpeg"},
        {"\x89PNG", u"image/png"},
        {"GIF8", u"image/gif"},
        {"BM", u"image/bmp"}};
    for (const auto& [beginning, type] : kBeginnings)
        if (bytes.starts_with(beginning))
            return type;
    return {};
}

} // namespace

BLOGCTRL::BLOGCTRL(int apiType, BLOG_ACCOUNT account)
    : exchange_(std::move(account)),
      protocol_(makeProtocol(apiType, exchange_)),
      takesPictures_(apiType != kBlogApiBlogger) {}

std::optional<ARRAY<BLOG_ENTRY>> BLOGCTRL::GetBlogs() {
    const platform::XmlCancel cancel(exchange_.abortFlag());
    return hasProtocol() ? protocol_->ListBlogs() : std::nullopt;
}

bool BLOGCTRL::Post(const BLOG_ENTRY& blog, BlogPost post, const WSTRING& imagePath,
                    const INTERFACECTRL& bodyMaker) {
    if (!hasProtocol())
        return false;
    const platform::XmlCancel cancel(exchange_.abortFlag());
    const bool hasUpload = takesPictures_ && !imagePath.IsEmpty() && !blog.UploadUrl.IsEmpty();
    const auto imageAddress = hasUpload ? UploadFile(blog, imagePath) : WSTRING();
    if (!imageAddress)
        return false;
    post.body = bodyMaker.MakeBody(*imageAddress);
    return protocol_->NewPost(blog, post).has_value();
}

bool BLOGCTRL::hasProtocol() {
    if (!protocol_)
        exchange_.fail(E_UNEXPECTED, u"The weblog's interface is not known.");
    return protocol_ != nullptr;
}

std::optional<WSTRING> BLOGCTRL::UploadFile(const BLOG_ENTRY& blog, const WSTRING& path) {
    const auto bytes = platform::readFile(platform::nativePath(path.view()));
    if (!bytes)
        return exchange_.fail(E_FAIL, u"The picture could not be read.");
    return protocol_->NewMediaObject(blog, {path.GetFileName(), pictureTypeOf(*bytes), *bytes});
}

} // namespace QZBLOGCTRL1
