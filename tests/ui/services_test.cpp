#include "base/inifile.h"
#include "base/program.h"
#include "platform/window/dialogs.h"
#include "ui/services/comunknown1.h"
#include "ui/services/filedialog.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

TEST(FileDialogs, OpenWhereTheUserWasLast) {
    std::u16string answer;
    FileDialog asked;
    platform::dialogHooks().file = [&](HWND, const FileDialog& dialog) {
        asked = dialog;
        return answer;
    };
    const auto ask = [&](WSTRING* path) {
        return ShowFileDialog(nullptr, path, u"MediaExport", GetIniFilePath(),
                              u"Media\0*.wpl;*.zvkl\0All\0*.*\0", kFileDialogSave, nullptr,
                              u"zvkl");
    };
    WSTRING path = u"before";
    EXPECT_FALSE(ask(&path));
    EXPECT_EQ(path, u"before");
    ASSERT_EQ(2u, asked.filters.size());
    EXPECT_EQ(u"*.wpl;*.zvkl", asked.filters[0].second);
    EXPECT_TRUE(asked.save);

    answer = u"/music/リスト.zvkl";
    EXPECT_TRUE(ask(&path));
    EXPECT_EQ(path, u"/music/リスト.zvkl");
    answer.clear();
    ask(&path);
    EXPECT_EQ(u"/music", asked.folder);
    platform::dialogHooks() = {};
}

struct Shared : UNKNOWN_comunknown1 {
    explicit Shared(bool* gone, bool isMember = false)
        : UNKNOWN_comunknown1(isMember), gone(gone) {}
    ~Shared() override { *gone = true; }
    bool* gone;
};

TEST(Components, TheLastReleaseDeletes) {
    bool isGone = false;
    auto* object = new Shared(&isGone);
    void* out = nullptr;
    EXPECT_EQ(S_OK, object->QueryInterface(IID_IUnknown, &out));
    EXPECT_EQ(static_cast<IUnknown*>(object), out);
    EXPECT_EQ(E_NOINTERFACE, object->QueryInterface(IID{1}, &out));
    EXPECT_EQ(nullptr, out);
    EXPECT_EQ(0u, object->Release());
    EXPECT_TRUE(isGone);

    isGone = false;
    const auto member = std::make_unique<Shared>(&isGone, true);
    member->AddRef();
    EXPECT_EQ(0u, member->Release());
    EXPECT_FALSE(isGone);
}

} // namespace
