#pragma once
#include "engine/core/component.h"

// The device's location service.
class LocationService {
public:
    enum class Status { Stopped, Initializing, Running, Failed };
    static inline std::shared_ptr<LocationService> current;

    virtual ~LocationService() = default;
    virtual bool isEnabledByUser() = 0;
    virtual void Start(float accuracy, float updateDistance) = 0;  // in metres
    virtual void Stop() = 0;
    virtual Status status() = 0;
    virtual engine::Vector2 lastFix() = 0;  // latitude, longitude
};

enum class GPS_STATE { NONE = 1, READY, LOCATING, SUC, FAIL, TIMEOUT, NOT_ENABLE_BY_USER };

// Reads one position from it, and tells by its state how far it has come.
class GPS : public engine::Component {
public:
    GPS_STATE m_state = GPS_STATE::NONE;

    void StartGPS();        // makes it ready
    void Start() override;  // begins when it is ready; scripts may call it again
    void StopGPS();
    bool IsFinished();
    bool IsSuc();
    engine::Vector2 GetLatLng();

private:
    engine::Routine Locate();
    engine::Vector2 m_v2LatLng;
    engine::RoutineHandle locating;
};
