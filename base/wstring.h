#pragma once

#include <algorithm>
#include <atomic>
#include <compare>
#include <cstddef>
#include <iosfwd>
#include <new>
#include <string>
#include <string_view>

class FILEREADER;
class FILEWRITER;
namespace platform {
class ResourceModule;
}

/// Wide text (UTF-16). Copies share their buffer until one of them changes, so they are cheap and
/// independent. Wherever an operation takes `const char16_t*`, a WSTRING can be given.
///
/// Text ends at its first zero. Positions and lengths count 16-bit units.
class WSTRING {
public:
    WSTRING() = default;
    WSTRING(const char16_t* text); ///< null gives an empty text
    WSTRING(std::u16string_view text);
    WSTRING(const std::u16string& text) : WSTRING(std::u16string_view(text)) {}
    WSTRING(const WSTRING& other) noexcept : buffer_(other.buffer_) {
        if (buffer_)
            buffer_->references.fetch_add(1, std::memory_order_relaxed);
    }
    WSTRING(WSTRING&& other) noexcept : buffer_(other.buffer_) { other.buffer_ = nullptr; }
    WSTRING& operator=(const WSTRING& other) noexcept;
    WSTRING& operator=(WSTRING&& other) noexcept;
    ~WSTRING() { release(); }

    static WSTRING ConstructFromAnsi(const char* utf8);
    /// Numbered text of a module; empty when there is none.
    static WSTRING ConstructFromResource(const platform::ResourceModule* module, int id);

    void SetText(const char16_t* text); ///< null changes nothing
    void SetAnsiText(const char* utf8); ///< null changes nothing
    void Assign(const WSTRING& other) { *this = other; }

    /// Never null; valid until this object changes or dies.
    const char16_t* GetText() const { return buffer_ ? buffer_->text() : u""; }
    int GetLength() const { return buffer_ ? int(buffer_->length) : 0; }
    bool IsEmpty() const { return GetLength() == 0; }
    operator const char16_t*() const { return GetText(); }
    std::u16string_view view() const { return {GetText(), size_t(GetLength())}; }

    bool Equals(const char16_t* text) const { return view() == text; }
    bool NotEquals(const char16_t* text) const { return view() != text; }
    bool operator==(const WSTRING& other) const { return view() == other.view(); }
    bool operator==(const char16_t* text) const { return Equals(text); }
    auto operator<=>(const WSTRING& other) const { return view() <=> other.view(); }
    /// Else `if (text)` would ask for a pointer, which is never null.
    explicit operator bool() const = delete;
    /// In UTF-8, for messages of tests and tools.
    friend std::ostream& operator<<(std::ostream& out, const WSTRING& text);

    void Append(const char16_t* text) { append(std::u16string_view(text)); }
    void Append(const WSTRING& text) { append(text.view()); }
    WSTRING Concat(const char16_t* text) const;

    int Find(const char16_t* pattern) const; ///< -1 when it does not occur
    /// Positions where the pattern occurs; they may overlap.
    int CountOf(const char16_t* pattern) const;
    WSTRING Replace(const char16_t* from, const char16_t* to) const;
    /// In one pass: at each place the pattern listed first wins, and what was put in is not
    /// searched again.
    WSTRING ReplaceAll(const char16_t* const patterns[], const char16_t* const replacements[],
                       int count) const;
    /// Removes every occurrence of the first unit of `character`.
    void RemoveChar(const char16_t* character);
    WSTRING ToUpper() const; ///< a to z alone

    /// True when the whole text is a number of 32 bits; else `value` is unchanged. Blanks may stand
    /// before it. In radix 16 "0x" may, and values up to FFFFFFFF keep their bits.
    bool ToInt(int* value, int radix = 10) const;

    // Paths, with either separator.
    WSTRING GetFileName() const;
    WSTRING GetUrlFileName() const; ///< behind the last "/"
    WSTRING RemoveExtension() const;
    WSTRING GetExtension() const; ///< without the dot
    /// Becomes `path` with another extension.
    void SetPathWithExtension(const char16_t* path, const char16_t* extension);

    /// Saved form: number of units with the terminator (u32), then the units.
    bool Write(FILEWRITER& writer) const;
    /// False when the data are damaged; the text is then unchanged.
    bool Read(FILEREADER& reader, WSTRING* error = nullptr);
    /// All remaining bytes as text, whatever their encoding; each CR LF becomes LF.
    bool ReadText(FILEREADER& reader);
    bool LoadTextFile(const char16_t* path, WSTRING* error = nullptr);

private:
    /// The text and its terminator follow it in memory.
    struct Buffer {
        std::atomic<int> references = 1;
        size_t length = 0, capacity = 0;

        char16_t* text() { return reinterpret_cast<char16_t*>(this + 1); }
        void setLength(size_t newLength) {
            length = newLength;
            text()[newLength] = 0;
        }
    };

    void append(std::u16string_view text) {
        const size_t length = buffer_ ? buffer_->length : 0;
        if (!buffer_ || buffer_->references.load(std::memory_order_acquire) != 1 ||
            text.size() > buffer_->capacity - length)
            return grow(text);
        std::copy_n(text.data(), text.size(), buffer_->text() + length);
        buffer_->setLength(length + text.size());
    }
    void grow(std::u16string_view text);
    static Buffer* join(std::u16string_view first, std::u16string_view second, size_t capacity);
    void release() {
        if (buffer_ && buffer_->references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            ::operator delete(buffer_);
        buffer_ = nullptr;
    }

    Buffer* buffer_ = nullptr; ///< null for an empty text
};
