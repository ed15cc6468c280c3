#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/modules/component.h"
#include "platform/modules/resource_module.h"
#include "tests/support/programs.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

using namespace platform;

namespace {

std::string asText(const std::optional<ResourceModule::Bytes>& bytes) {
    return bytes ? std::string(bytes->begin(), bytes->end()) : "missing";
}

/// Packs two folders, of which the second has the last word.
class Modules : public testing::Test {
protected:
    void SetUp() override {
        for (const char* folder : {"shared/PSD", "own/PSD", "own/texts"})
            ASSERT_TRUE(createFolders(root_ + folder));
        write("shared/PSD/BASE_PANEL1.psd", "shared");
        write("shared/PSD/44.psd", "number");
        write("own/PSD/base_panel1.psd", "own");
        write("own/texts/a.txt", "# comment\n100176 = 日本 \\\\[MAX]\\nline \n");
    }
    void write(const std::string& name, const std::string& content) {
        ASSERT_TRUE(saveFile(root_ + name, content));
    }
    bool pack() {
        return runPython({PACK_RESOURCES, root_ + "Test.res", root_ + "shared", root_ + "own"})
                   .exitCode == 0;
    }

    const std::string root_ = dataFolder() + "modules-test/";
};

} // namespace

TEST_F(Modules, GiveWhatWasPacked) {
    ASSERT_TRUE(pack());
    const ResourceModule* module = ResourceModule::load(root_ + "test.DLL");
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(module, ResourceModule::load(root_ + "Test.res"));
    EXPECT_EQ(asText(module->find("psd", "Base_Panel1")), "own");
    EXPECT_EQ(asText(module->find("PSD", 44)), "number");
    EXPECT_EQ(asText(module->find("PSD", 45)), "missing");
    EXPECT_EQ(module->text(100176), u"日本 \\[MAX]\nline ");
    EXPECT_EQ(module->text(5), u"");
    EXPECT_EQ(module->names("PSD"), (std::vector<std::string>{"44", "base_panel1"}));
}

TEST_F(Modules, TheSameNumberTwiceIsRefused) {
    write("own/texts/b.txt", "100176 = again\n");
    EXPECT_FALSE(pack());
    std::filesystem::remove(root_ + "own/texts/b.txt");
}

TEST_F(Modules, DamageIsNoticedWhereverItIs) {
    ASSERT_TRUE(pack());
    const std::string whole = readFile(root_ + "Test.res").value();
    const auto load = [](const std::string& bytes) {
        return ResourceModule::fromMemory(
            {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    };
    EXPECT_NE(load(whole), nullptr);
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_EQ(load(whole.substr(0, length)), nullptr) << length;
    for (size_t at = 0; at < whole.size(); ++at) {
        std::string damaged = whole;
        damaged[at] = char(0xFF);
        if (const auto module = load(damaged)) { // then at least all it gives can be read
            for (const std::string& name : module->names("psd"))
                EXPECT_LE(asText(module->find("psd", name)).size(), whole.size());
        }
    }
    write("Broken.res", "QRES");
    EXPECT_EQ(ResourceModule::load(root_ + "Broken.dll"), nullptr);
    EXPECT_EQ(ResourceModule::load(root_ + "Nowhere.dll"), nullptr);
}

TEST(Components, LoadByTheirDllName) {
    // The program's folder is the user's, but code lies beside the program.
    void* component = loadComponent(dataFolder() + "test_component.dll");
    ASSERT_NE(component, nullptr);
    const auto twice = reinterpret_cast<int (*)(int)>(findExport(component, "Twice"));
    ASSERT_NE(twice, nullptr);
    EXPECT_EQ(twice(21), 42);
    EXPECT_EQ(findExport(component, "Thrice"), nullptr);
    freeComponent(component);

    EXPECT_EQ(componentFile("medialister.exe"), shippedFolder() + "medialister");
    for (const std::string elsewhere : {"/tmp/libtest_component.so", "../libtest_component.so", ""})
        EXPECT_EQ(componentFile(elsewhere), "");
}
