#include "player/library/tts_table.h"

#include "base/xml.h"

namespace {

TTS_ENTRY readEntry(const XMLNODE& contents) {
    TTS_ENTRY entry;
    for (const XMLNODE& field : contents.children) {
        if (field.children.empty())
            continue;
        const WSTRING& text = field.children[0].text;
        if (field.name == u"TITLE")
            entry.title = text;
        else if (field.name == u"TTS")
            entry.text = text;
        else if (field.name == u"ENGINE")
            entry.engine = text;
    }
    return entry;
}

} // namespace

bool TTS_TABLE::Load(const char16_t* path) {
    XMLREADER reader;
    if (!reader.LoadFile(path))
        return false;
    entries_.clear();
    if (const XMLNODE* table = reader.GetTree().FindChild(u"TTSTABLE")) {
        for (const XMLNODE& contents : table->children) {
            if (contents.name == u"CONTENTS")
                entries_.push_back(readEntry(contents));
        }
    }
    return true;
}
