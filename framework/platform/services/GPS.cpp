#include "framework/platform/services/GPS.h"

using namespace engine;

DESCRIBE(GPS_STATE) { VALUES(NONE, READY, LOCATING, SUC, FAIL, TIMEOUT, NOT_ENABLE_BY_USER) }
DESCRIBE(GPS, Component) {
    FIELDS(m_state)
    METHODS(StartGPS, Start, StopGPS, IsFinished, IsSuc, GetLatLng)
}

void GPS::StartGPS() {
    REPLACEABLE(StartGPS);
    m_state = GPS_STATE::READY;
}

void GPS::Start() {
    REPLACEABLE(Start);
    if (m_state != GPS_STATE::READY) return;
    m_state = GPS_STATE::LOCATING;
    StopRoutine(locating);
    locating = StartRoutine(Locate());
}

void GPS::StopGPS() {
    REPLACEABLE(StopGPS);
    m_state = GPS_STATE::NONE;
    StopRoutine(locating);  // or it would take a stopped service for one that has a position
    LocationService::current->Stop();
}

Routine GPS::Locate() {
    constexpr float accuracy = 100, updateDistance = 100;
    const auto service = LocationService::current;
    if (!service->isEnabledByUser()) {
        m_state = GPS_STATE::NOT_ENABLE_BY_USER;
        co_return;
    }
    service->Start(accuracy, updateDistance);
    int waits = 5;
    for (; waits > 0 && service->status() == LocationService::Status::Initializing; --waits) co_await RealSeconds(1);
    if (waits == 0) m_state = GPS_STATE::TIMEOUT;
    else if (service->status() == LocationService::Status::Failed) m_state = GPS_STATE::FAIL;
    else {
        m_v2LatLng = service->lastFix();
        m_state = GPS_STATE::SUC;
    }
}

bool GPS::IsFinished() {
    REPLACEABLE(IsFinished);
    return m_state >= GPS_STATE::SUC;
}
bool GPS::IsSuc() {
    REPLACEABLE(IsSuc);
    return m_state == GPS_STATE::SUC;
}
Vector2 GPS::GetLatLng() {
    REPLACEABLE(GetLatLng);
    return m_v2LatLng;
}
