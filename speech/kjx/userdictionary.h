#pragma once

#include "speech/dict/dictlib.h"
#include "speech/kjx/worddictionary.h"

namespace kjx {

/// usr.dic, the user's own words, kept by dictlib. Changes are saved when a context lets go of it.
class UserDictionary final : public KJX_WORDDIC_OPS {
public:
    static constexpr DicType kType = DicType::UserWords;
    UserDictionary() : KJX_WORDDIC_OPS(kType) {}
    ~UserDictionary() override;
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    void lookUp(std::string_view text, size_t offset, std::vector<WordMatch>& found) override;
    bool search(const KJX_CONTEXT& ctx, std::string_view text, std::string_view posPattern,
                size_t capacity, bool prefix, std::vector<WordMatch>& found) override;
    int surface(uint32_t e, char* buffer, int length) override;
    int reading(uint32_t e, char* buffer, int length) override;
    int pronunciation(uint32_t e, char* buffer, int length) override;
    int accent(uint32_t e, char* buffer, int length) override;
    int accentAttribute(uint32_t e, int attribute) override;
    int joinClass(uint32_t) override { return 1; }
    VariantRecord variants(uint32_t) override { return {}; }
    bool mayFollow(uint32_t, uint32_t) override { return true; }
    const char* className() const override;
    void detached() override;

    /// The number of the new entry, or -1. Symbols and accent are made from the reading when null.
    int add(const char* surface, const char* reading, int posCode, const char* pronunciation,
            const char* accent);
    int remove(int entry);
    /// To its own file for a null path.
    bool save(const char* to);

private:
    struct Word {
        std::string surface;
        WordMatch match;
    };

    Word word(int entry) const;
    void index();
    void saveBeside();

    UD_CONTEXT* words_ = nullptr;
    std::vector<Word> byFirstCharacter_;
    bool indexed_ = false;
};

} // namespace kjx
