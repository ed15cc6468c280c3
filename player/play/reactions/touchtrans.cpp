#include "player/play/reactions/touchtrans.h"

#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"

namespace TOUCHTRANS2 {

TOUCH_TRANS::TOUCH_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, REACTING, &TOUCH_TRANS::react},

                            {REACTING, EV_STEP, REACTING, &TOUCH_TRANS::awaitMotion},
                            {REACTING, EV_DONE, READING, &TOUCH_TRANS::read},
                            {REACTING, EV_STOP, IDLE, &TOUCH_TRANS::stopReaction},

                            {READING, EV_STEP, READING, &TOUCH_TRANS::awaitReading},
                            {READING, EV_DONE, IDLE},
                            {READING, EV_START, REACTING, &TOUCH_TRANS::reactAgain},
                            {READING, EV_STOP, IDLE, &TOUCH_TRANS::stopReading},
                        }) {}

void TOUCH_TRANS::Init(const PlayServices& services) {
    services_ = services;
    plans_.Init(services);
    motion_.Init(services);
}

void TOUCH_TRANS::Step() {
    plans_.Step();
    motion_.Step();
    post(EV_STEP);
}

WSTRING TOUCH_TRANS::GetTitle() const {
    return GetMessageText(kTextTouchPrefix).Concat(plans_.GetTitle());
}

void TOUCH_TRANS::react() {
    services_.dance->SetYield(false);
    motion_.PlayReaction(u"TouchSensor");
}

void TOUCH_TRANS::reactAgain() {
    stopReading();
    react();
}

void TOUCH_TRANS::stopReaction() {
    services_.dance->SetYield(true);
    motion_.Stop();
}

void TOUCH_TRANS::read() {
    services_.dance->SetYield(true);
    plans_.Start();
}

} // namespace TOUCHTRANS2
