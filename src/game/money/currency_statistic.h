#pragma once

#include "game/money/currency.h"
#include "game/quests/statistics.h"

namespace game {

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
    engine::Injected<StatisticsSystem> _statistics;
};

} // namespace game
