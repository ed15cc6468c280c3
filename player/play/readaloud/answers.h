#pragma once
// How the owner answers a question of the robot.

/// Sensors of `CK_KOVA::GetJointValue`; above 0 they are touched.
enum TouchSensor : int {
    SENSOR_HEAD = 6, ///< yes
    SENSOR_CHIN = 8, ///< no
    // Both front paws together ask for the page of what is being read.
    SENSOR_PAW_A = 26,
    SENSOR_PAW_B = 38,
};
