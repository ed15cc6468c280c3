#pragma once
// What the robot is made of: its sensors and joints, from one table (part_table.h). Used by
// the link server, the control component, the robot stand-in and the 3D model.

/// Describes one robot design. The arrays are filled when `out` is not null; each call returns
/// the number of entries.
class CPartInfo {
public:
    explicit CPartInfo(int robotDesign);

    /// The ids of all sensors, each of which can be switched on in the sensor stream.
    int GetSensorIDs(int* out) const;

    /// Joint ids in slot order, as the 3D model names them.
    int GetJointArray(int* out) const;

    /// Entry n is the value slot of sensor id n: a joint's slot in the joint array, or a slot
    /// behind the joints.
    int GetSensorArray(int* out) const;

    /// The name under which the robot knows a sensor; `out` holds 128 bytes. False and an empty
    /// text for a sensor that this design does not have.
    bool GetPrimitiveLocator(int sensorId, char* out) const;

    /// The design whose structure the robot reported as a list of words, 0 when unknown.
    static int GetRobotDesign(const int* structure, int count);

private:
    bool known_;
};
