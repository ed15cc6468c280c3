#include "base/program.h"

#include "base/inifile.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "platform/text/datetime.h"
#include "platform/text/unicode.h"

#include <cstdlib>
#include <string>

// The English texts, so that even a broken installation can say what is wrong.
asm(".pushsection .rodata\n"
    "builtinLanguage:\n"
    ".incbin \"" QUILLON_BUILTIN_LANGUAGE "\"\n"
    "builtinLanguageEnd:\n"
    ".popsection\n");
extern "C" [[gnu::visibility("hidden")]] const uint8_t builtinLanguage[], builtinLanguageEnd[];

namespace {

/// Countries that have a module, or had one; any other code stands for itself and finds none.
constexpr struct {
    std::string_view code;
    const char16_t* name;
} kCountries[] = {{"JP", u"Japan"}, {"US", u"United States"}};

WSTRING messageCountry() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value)
            continue;
        std::string_view locale = value; // "ja_JP.UTF-8"
        locale = locale.substr(0, locale.find_first_of(".@"));
        const size_t underline = locale.find('_');
        const std::string_view code = underline == locale.npos ? "" : locale.substr(underline + 1);
        for (const auto& country : kCountries) {
            if (country.code == code)
                return country.name;
        }
        return platform::toWide(code);
    }
    return {};
}

WSTRING languageName() {
    const WSTRING chosen = GetIniText(u"Language", u"Module");
    // It names a file, and nothing outside of the folder.
    if (!chosen.IsEmpty() && chosen.view().find_first_of(u"/\\") == std::u16string_view::npos)
        return chosen;
    return messageCountry();
}

const platform::ResourceModule* loadLanguage() {
    const char16_t *folder, *name;
    GetLanguageDllName(&folder, &name);
    for (const char16_t* candidate : {name, u"default"}) {
        const WSTRING path = GetProgramFolder().Concat(folder).Concat(u"/").Concat(candidate);
        if (!*candidate)
            continue;
        const auto* module =
            platform::ResourceModule::load(platform::nativePath(path.Concat(u".dll").view()));
        if (module)
            return module;
    }
    static const auto builtin = platform::ResourceModule::fromMemory(
        {builtinLanguage, size_t(builtinLanguageEnd - builtinLanguage)});
    return builtin.get();
}

} // namespace

WSTRING GetProgramFolder() {
    return platform::toWide(platform::dataFolder());
}
WSTRING GetWorkFolder() {
    return GetProgramFolder();
}
WSTRING GetIniFilePath() {
    return GetProgramFolder().Concat(u"Quillon.ini");
}

void GetLanguageDllName(const char16_t** folder, const char16_t** name) {
    static const WSTRING chosen = languageName();
    *folder = u"Language";
    *name = chosen;
}

platform::CodePage GetOldCodePage() {
    const char16_t *folder, *language;
    GetLanguageDllName(&folder, &language);
    const bool isJapanese = std::u16string_view(language) == u"Japan" ||
                            platform::userDateLanguage() == platform::DateLanguage::Japanese;
    return isJapanese ? platform::CodePage::Japanese : platform::CodePage::Western;
}

const platform::ResourceModule* GetLanguageModule() {
    static const platform::ResourceModule* module = loadLanguage();
    return module;
}

WSTRING GetLimitText(int id, int limit) {
    const WSTRING number = WSTRING::ConstructFromAnsi(std::to_string(limit).c_str());
    return GetMessageText(id).Replace(u"[MAX]", number);
}
