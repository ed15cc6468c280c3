#pragma once

#include "base/aside.h"
#include "player/library/media.h"
#include "player/play/play_services.h"
#include "player/play/reports.h"
#include "player/play/transaction.h"
#include "player/robot/ck_kova.h"

class SoundOpener;
namespace DOWNLOADASX1 {
class DOWNLOAD_MEDIA_PATH;
}

namespace FILETRANS2 {

/// With the name of the file as its title.
MediaHandle MakeFileItem(const WSTRING& path);

/// Plays one file, radio station or disc track as the sound of the mix. Workers open them, since a
/// drive can be as slow as a server.
class FILE_TRANS : public Transaction<FILE_TRANS, MediaHandle> {
public:
    FILE_TRANS();
    ~FILE_TRANS();
    /// The owner hears of files and stations that cannot be played, not of disc tracks.
    void Init(const PlayServices& services, INTERFACECTRL* owner);

    /// Ignored while another item is being opened.
    void Play(const MediaHandle& media) { post(EV_START, media->Clone()); }
    void Step() { post(EV_STEP); }
    void Stop() { post(EV_STOP); }
    /// A station's page opens once until then, however often the station plays.
    void ForgetPages() { openedPages_ = {}; }
    WSTRING GetTitle() const;

private:
    enum State { IDLE, OPENING, PLAYING };
    enum Event { EV_START, EV_STEP, EV_STOP, EV_OPENED, EV_ENDED };

    void open();
    void openStation(const KOVAMEDIA2::RADIO_MEDIA& station);
    void openTrack(const KOVAMEDIA2::CD_MEDIA& track);
    void openAddress(const WSTRING& address, float gain);
    void awaitWorkers();
    void startOpenedSound();
    void endOpening(bool isPlaying);
    void dropWorkers();
    void started();
    void awaitEnd();
    void reopen();
    void endSound();

    PlayServices services_;
    KOVACTRLMANAGER1::SilentKova robot_;
    INTERFACECTRL* owner_ = nullptr;
    MediaHandle media_;
    WSTRING page_; ///< of a station
    STRINGLIST openedPages_;

    // While it opens: first the one finds a station's stream, then the other opens it.
    Unawaited<DOWNLOADASX1::DOWNLOAD_MEDIA_PATH> resolver_;
    Unawaited<SoundOpener> opener_;
};

} // namespace FILETRANS2
