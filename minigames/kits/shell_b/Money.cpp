#include "minigames/kits/shell_b/Money.h"
#include "engine/data/text.h"
#include "minigames/kits/shell_b/Tables.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(tessaly::LongCurrency, tessaly::Manager) {
    PROPERTIES(CurrentGold)
    METHODS(AddGold, MinusGold)
}
DESCRIBE(tessaly::BigCurrency, tessaly::Manager) {}
DESCRIBE(tessaly::IntCurrency, tessaly::Manager) { PROPERTIES(Gold) }
DESCRIBE(tessaly::AnimText, engine::Text) {
    FIELDS(headStr, animTime, skipAnim, skipNumLimit, shortens)
    METHODS(SetHeadStr, SetAnimTime, SetTarget)
}
DESCRIBE(tessaly::BigNumAnimText, engine::Text) {
    FIELDS(headStr, showMoneyAddLerpRatio, skipAnim)
    METHODS(SetHeadStr)
}

namespace tessaly {

// ---- large numbers -------------------------------------------------------------------------------------------------------------

static const std::string NumberKey = "NUMBER_KEY", UnitsKey = "UNITS_KEY";
constexpr int MostUnits = 100;  // of what may be stored: without them a number of this type ends there too

BigNumber::BigNumber(const LocalSave& save, const std::string& key, double num) : save_(&save), str(key) {
    m_number = ToNumber(save.GetString(NumberKey + str)).value_or(num);
    m_units = Clamp(save.GetInt(UnitsKey + str), 0, MostUnits);
}
BigNumber& BigNumber::Set(double number, int units) {
    if (number != m_number) Number(number);
    if (units != m_units) Units(units);
    return *this;
}
void BigNumber::Number(double v) {
    m_number = v;
    if (save_) save_->SetString(NumberKey + str, Format("{}", v));
}
void BigNumber::Units(int v) {
    m_units = v;
    if (save_) save_->SetInt(UnitsKey + str, v);
}

BigNumber& BigNumber::BalanceUnits() {
    double number = m_number;
    int units = m_units;
    for (; number > BalanceNum() && std::isfinite(number); ++units) number /= 1000;
    return Set(number, units);
}
double BigNumber::FixNumber() {
    double number = m_number;
    int units = m_units;
    for (; number < 1000 && units >= 1; --units) number *= 1000;
    return Set(number, units).m_number;
}

BigNumber& BigNumber::Add(const BigNumber& other) {
    const int more = m_units - other.m_units;
    if (more > 0) Set(m_number + other.m_number * std::pow(0.001, more), m_units);
    else Set(other.m_number + m_number * std::pow(0.001, -more), other.m_units);
    return BalanceUnits();
}
BigNumber& BigNumber::Minus(const BigNumber& other) {
    constexpr int Negligible = 5;
    const int more = m_units - other.m_units;
    if (more < 0) LogError("BigNumber Minus Error!!!!!!");
    else if (more <= Negligible) Set(m_number - other.m_number * std::pow(0.001, more), m_units);
    if (m_number < 0) Set(0, 0);
    FixNumber();
    return *this;
}
BigNumber& BigNumber::Times(double value) {
    Set(m_number * value, m_units);
    if (value >= 1) return BalanceUnits();
    FixNumber();
    return *this;
}
BigNumber& BigNumber::PerTimes(double rate) {
    Set(m_number * (1 + rate), m_units);
    if (rate >= 1) return BalanceUnits();
    FixNumber();
    return *this;
}
BigNumber& BigNumber::Sqrt() {
    int tens = 3 * m_units;
    const double root = std::sqrt(tens % 2 ? m_number * 10 : m_number);
    tens /= 2;
    return m_units < 2 ? Set(root * std::pow(10, tens), 0) : Set(root * std::pow(10, tens % 3), tens / 3);
}

bool BigNumber::ExactEquals(const BigNumber& other) const {
    return m_units == other.m_units && std::nearbyint(m_number * 1e4) == std::nearbyint(other.m_number * 1e4);
}
double BigNumber::Compare(BigNumber other) const {
    BigNumber own = *this;
    own.FixNumber();
    other.FixNumber();
    return own.m_units == other.m_units ? own.m_number - other.m_number : own.m_units - other.m_units;
}

std::string BigNumber::GetUnit() const {
    using Table = RefTable<RefUnits>;
    const auto row = m_units >= 1 && m_units < Table::cacheMap.count() ? Table::GetRef(m_units - 1) : nullptr;
    return row ? row->Part : "";
}
std::string BigNumber::ToString() const {
    BigNumber fixed = *this;
    const double number = fixed.FixNumber();
    return Fill("{0:#,0}", number) + fixed.GetUnit();
}
std::string BigNumber::ToRoundString() {
    BalanceUnits();
    return m_units == 0 && m_number < 1000 ? Fill("{0:0.0}", m_number) : Fill("{0:0}", m_number) + GetUnit();
}
std::string BigNumber::To3LengthString() const {
    return Fill(m_number < 10 ? "{0:#,0.00}" : m_number < 100 ? "{0:#,0.0}" : "{0:#,0}", m_number) + GetUnit();
}

// ---- the account ---------------------------------------------------------------------------------------------------------------

static const std::string GoldKey = "CURRENT_NAME";

void LongCurrency::Init() { m_currentGold = ToInteger(Shell::Of(*this).save.GetString(GoldKey, "0")).value_or(0); }
void LongCurrency::CurrentGold(int64_t v) {
    m_currentGold = std::max<int64_t>(v, 0);
    Shell::Of(*this).save.SetString(GoldKey, std::to_string(m_currentGold));
}
void LongCurrency::AddGold(int64_t n) {
    if (n < 0) return;
    CurrentGold(m_currentGold + n);
    Shell::Of(*this).SendMsg(ShellMessage::GoldChange, m_currentGold);
}
void LongCurrency::MinusGold(int64_t n) {
    CurrentGold(m_currentGold - n);
    Shell::Of(*this).SendMsg(ShellMessage::GoldChange, m_currentGold);
}

void BigCurrency::Init() { m_currentGold.emplace(Shell::Of(*this).save, GoldKey, 0); }
void BigCurrency::AddGold(const BigNumber& n) {
    if (!(n > 0)) return;
    m_currentGold->Add(n);
    Shell::Of(*this).SendMsg(ShellMessage::GoldChange);
}
bool BigCurrency::MinusGold(const BigNumber& n) {
    if (!IsCanMinusGold(n)) return false;
    BigNumber price = n;
    price.FixNumber();  // so that it can be taken from a lower unit too
    m_currentGold->Minus(price);
    Shell::Of(*this).SendMsg(ShellMessage::GoldChange);
    return true;
}

void IntCurrency::Init() { m_gold = Shell::Of(*this).save.GetInt("Gold"); }
void IntCurrency::Gold(int v) {
    const int change = v - std::exchange(m_gold, v);
    Shell::Of(*this).save.SetInt("Gold", v);
    Shell::Of(*this).SendMsg(ShellMessage::GoldChange, change, v);
}

// ---- labels --------------------------------------------------------------------------------------------------------------------

void AnimText::SetTarget(int64_t value) {
    const bool counts = !std::exchange(skipAnim, false) && std::abs(float(curValue - value)) > float(skipNumLimit);
    lastValue = counts ? curValue : value;
    targetValue = value;
    curAnimTime = counts ? 0 : animTime;
    if (counts) return;
    curValue = value;
    Refresh();
}
void AnimText::Update() {
    if (curAnimTime >= animTime) return;
    curAnimTime += Time::frameTime();
    curValue = curAnimTime >= animTime ? targetValue : ToolMgr::Lerp(lastValue, targetValue, curAnimTime / animTime);
    Refresh();
}
void AnimText::OnDisable() {
    skipAnim = true;
    Text::OnDisable();
}
void AnimText::Refresh() { text(headStr + (shortens ? ToolMgr::AcCoin(curValue) : std::to_string(curValue))); }

void BigNumAnimText::SetTarget(const BigNumber& number) {
    targetValue = number;
    curValue.FixNumber();  // so that the difference can be taken
    if (std::exchange(skipAnim, false) || curValue >= number || number - curValue <= skipNumLimit) curValue = number;
    text(headStr + curValue.ToString());
}
void BigNumAnimText::Update() {
    if (curValue < targetValue && !skipAnim) curValue.Add(BigNumber(targetValue).Times(showMoneyAddLerpRatio));
    if (curValue > targetValue || skipAnim) curValue = targetValue;
    text(headStr + curValue.ToString());
}
void BigNumAnimText::OnDisable() {
    skipAnim = true;
    Text::OnDisable();
}

}
