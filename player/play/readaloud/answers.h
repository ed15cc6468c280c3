#pragma once
// How the owner answers a question of the robot.

/// Sensors of `CK_KOVA::GetJointValue`; above 0 they are touched.
enum TouchSensor : int {
    SENSOR_HEAD = 6, ///< yes
    SENSOR_CHIN = 8, ///< no
    // These two together ask for the page of what is being read.
    SENSOR_BACK_FRONT = 26,
    SENSOR_BACK_MIDDLE = 38,
};
