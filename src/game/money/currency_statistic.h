#pragma once

#include "game/money/currency.h"

namespace game {

/// Named counters of the city that is played.
struct IStatisticsSystem {
    virtual ~IStatisticsSystem() = default;
    /// 0 if nothing was counted yet.
    virtual double GetDouble(std::string_view id) const = 0;
    virtual void SetDouble(std::string_view id, double value) = 0;
    virtual void AddDouble(std::string_view id, double value) = 0;
};

namespace CurrencyStatisticConstants {
constexpr auto CURRENT_MONEY = "CURRENT_MONEY";
constexpr auto MAX_REACH_MONEY = "MAX_REACH_MONEY";
constexpr auto ACUMULATED_MONEY = "ACUMULATED_MONEY"; // spelt so in saves
} // namespace CurrencyStatisticConstants

class CurrencyStatistic final : public engine::Object, public ICurrencyStatistic {
public:
    void SetCurrentMoney(double amount) override {
        _statistics->SetDouble(CurrencyStatisticConstants::CURRENT_MONEY, amount);
    }
    void SetMaxReachedMoney(double amount) override {
        const auto id = CurrencyStatisticConstants::MAX_REACH_MONEY;
        if (amount > _statistics->GetDouble(id)) _statistics->SetDouble(id, amount);
    }
    void AddToAccumulatedMoney(double amount) override {
        _statistics->AddDouble(CurrencyStatisticConstants::ACUMULATED_MONEY, amount);
    }

private:
    engine::Injected<IStatisticsSystem> _statistics;
};

} // namespace game
