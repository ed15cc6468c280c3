#pragma once
// What all dictionaries of the analyser have in common: the head, the reference count and the
// place in a context. The types and their files:
//
//     attr.dic, pos.dic                  attributes and parts of speech (wordattributes.h)
//     morph.dic, usr.dic                 words (worddictionary.h)
//     mtx.dic, connect.dic               which words may follow each other (connection.h)
//     rule.dic                           how words form a phrase (ruledictionary.h)
//     pccls.dic                          how phrases follow each other (phraseclasses.h)
//     mheuristics.dic, pheuristics.dic   costs of known sequences (heuristics.h)
//     expand.dic, depend.dic             (expansion.h)

#include "speech/dict/dictionaryfile.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct KJX_CONTEXT;
struct KJX_WORDDIC_OPS;

namespace kjx {

/// In the order of the type table.
enum class DicType {
    Attributes = 1,
    PartsOfSpeech,
    Matrix,
    Rules,
    Words,
    PhraseHeuristics,
    MorphHeuristics,
    PhraseClasses,
    Dependencies,
    Expansion,
    Connection,
    UserWords,
};

inline constexpr int kDicTypeCount = 12;
inline constexpr size_t kMaxWordDictionaries = 32;
inline constexpr size_t kMaxDictionaryText = 1024; // a longer text in a rule is a damaged one

} // namespace kjx

/// A loaded dictionary. Contexts share it by reference count.
struct KJX_DIC {
    explicit KJX_DIC(kjx::DicType t) : type(t) {}
    virtual ~KJX_DIC() = default;
    KJX_DIC(const KJX_DIC&) = delete;
    KJX_DIC& operator=(const KJX_DIC&) = delete;

    /// Runs when a context lets go of the dictionary, whether or not others still use it.
    virtual void detached() {}

    /// A context has room for several of these.
    bool hasWords() const { return type == kjx::DicType::Words || type == kjx::DicType::UserWords; }

    const kjx::DicType type;
    int references = 0;
    std::string path;
};

namespace kjx {

/// One context's reference to a dictionary.
template <class T>
class DicRef {
public:
    DicRef() = default;
    explicit DicRef(T* dic) : dic_(dic) {
        if (dic_)
            ++dic_->references;
    }
    DicRef(const DicRef& other) : DicRef(other.dic_) {}
    DicRef(DicRef&& other) noexcept : dic_(std::exchange(other.dic_, nullptr)) {}
    DicRef& operator=(DicRef other) noexcept {
        std::swap(dic_, other.dic_);
        return *this;
    }
    ~DicRef() {
        if (dic_ && --dic_->references == 0)
            delete dic_;
    }

    T* get() const { return dic_; }
    T* operator->() const { return dic_; }
    explicit operator bool() const { return dic_ != nullptr; }

private:
    T* dic_ = nullptr;
};

/// The dictionaries of a context: one of each type, but up to 32 with words.
class Dictionaries {
public:
    /// Takes the place of the one of its type. False when 32 word dictionaries are attached.
    bool attach(std::unique_ptr<KJX_DIC> dic);
    /// A dictionary that is not attached is left alone, whatever the pointer.
    void detach(const KJX_DIC* dic);
    void detachAll();

    template <class T>
    T* get() const {
        return static_cast<T*>(slots_[size_t(T::kType)].get());
    }

    const std::vector<DicRef<KJX_WORDDIC_OPS>>& words() const { return words_; }

    /// Grows with every change, so that tables made from the dictionaries can be kept.
    unsigned version() const { return version_; }

private:
    std::array<DicRef<KJX_DIC>, kDicTypeCount + 1> slots_;
    std::vector<DicRef<KJX_WORDDIC_OPS>> words_;
    unsigned version_ = 1;
};

/// Reads a dictionary of any type for a context; null when it is missing, unknown or damaged.
std::unique_ptr<KJX_DIC> loadDictionary(const KJX_CONTEXT& ctx, const char* path);

} // namespace kjx
