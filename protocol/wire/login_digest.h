#pragma once
// The digest that proves the owner's password to the robot.

#include "protocol/wire/robot_values.h"

/// Key counts up to 8 bytes, data up to 48; the first 8 bytes of the data do not take part.
void LoginDigest(const RobotValues& values, const uint8_t* key, int keyLength, const uint8_t* data,
                 int dataLength, uint8_t out[16]);
