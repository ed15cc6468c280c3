#pragma once
// Where things stand in the analyser's dictionaries, for those who write them and those who read
// them: bytes from the start of the header, which gives a table as its place in the file.

#include <cstddef>

namespace speech::layout {

/// Names and values of the attributes of words.
namespace attributes {
constexpr size_t kTable = 128, kCount = 132, kValues = 136, kValueCount = 140, kNames = 144,
                 kNamesSize = 148, kSymbols = 152, kSymbolsSize = 156, kIsMasked = 160;
}

/// Parts of speech.
namespace parts {
constexpr size_t kEntries = 128, kColumnCount = 132, kColumns = 136, kCount = 140, kIsMasked = 144;
}

/// Which part of speech may follow which.
namespace matrix {
constexpr size_t kBits = 128, kRowCount = 132, kRowBytes = 136, kColumnCount = 140;
}

/// Readings that depend on the neighbour.
namespace connections {
constexpr size_t kRules = 128, kRuleCount = 132, kConditions = 136, kConditionCount = 140,
                 kSurfaces = 144, kReadings = 148;
}

/// Parts of speech that stand for several.
namespace expansions {
constexpr size_t kRows = 128, kRowCount = 132, kCodes = 136, kCodeCount = 140;
}

/// Tables by the classes of phrases; the two counts have 16 bits.
namespace classes {
constexpr size_t kTable = 128, kReceivingCount = 136, kModifyingCount = 138;
}

/// Of words and of phrases.
namespace heuristics {
constexpr size_t kIndex = 128, kIndexCount = 132, kRules = 136, kRuleCount = 140, kElements = 144,
                 kElementCount = 148, kTexts = 152, kModifyingCount = 164;
}

/// The automaton of a phrase. Each table's count follows its place.
namespace grammar {
constexpr size_t kStates = 128, kStateCount = 132, kSteps = 136, kStepCount = 140, kEntries = 144,
                 kEntryCount = 148, kRuleIds = 152, kRuleIdCount = 156, kEnds = 160,
                 kEndCount = 164, kFirstTexts = 168, kFirstTextCount = 172, kSecondTexts = 176,
                 kSecondTextCount = 180;
}

/// The words.
namespace words {
constexpr size_t kCount = 128, kFirsts = 132, kFirstCount = 136, kOffsets = 140, kOffsetCount = 144,
                 kRecords = 148, kRecordsSize = 152, kSurfaces = 156, kSurfacesSize = 160,
                 kAccents = 164, kAccentsSize = 168, kVariants = 172, kVariantsSize = 176,
                 kIsMasked = 180, kAccentWidth = 184, kAccentCount = 188, kVariantWidth = 192,
                 kVariantCount = 196, kExclusions = 200;
}

/// Within the record of a word. `kFields` has a bit for each counted text that follows the head.
namespace word {
constexpr size_t kSurface = 0, kPart = 3, kPercent = 5, kVariantRow = 6, kAccentRow = 8,
                 kFlags = 10, kFields = 11, kHeadSize = 12;
}

/// Within an entry of the grammar.
namespace entry {
constexpr size_t kFirstText = 0, kSecondText = 4, kNextState = 8, kCost = 10, kReceiving = 12,
                 kModifying = 14, kSize = 20;
}

} // namespace speech::layout
