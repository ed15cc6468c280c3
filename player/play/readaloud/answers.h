#pragma once
// How the owner answers a question of the robot.

/// Sensors of `CK_KOVA::GetJointValue`; above 0 they are touched.
enum TouchSensor : int {
    kSensorHead = 6, ///< yes
    kSensorChin = 8, ///< no
    // These two together ask for the page of what is being read.
    kSensorBackFront = 26,
    kSensorBackMiddle = 38,
};
