#pragma once
// What the room looks like.

#include "standin/canvas.h"

namespace standin {

void paintRoom(Canvas& canvas, const Room& room);

} // namespace standin
