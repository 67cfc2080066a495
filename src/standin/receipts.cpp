#include "standin/receipts.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/crypto.h"
#include "framework/text/durations.h"
#include "standin/ledger.h"

namespace game::standin {

constexpr std::string_view record = "receipts"; // in the ledger

int64_t Now() {
    return static_cast<int64_t>(engine::Clock::The().Utc());
}

Receipts::Receipts(Ledger& ledger) : _ledger(&ledger) {
    const engine::Json& kept = ledger.Get(record);
    if (!kept.IsNull())
        engine::Guarded("the store's receipts", [&] { engine::Codec<std::vector<Kept>>::Read(kept, _receipts); });
}

std::optional<StoreReceipt> Receipts::Pay(std::string_view product, std::string_view saleId) {
    std::vector<Kept> receipts = _receipts;
    Kept& paid = receipts.emplace_back();
    paid.id = engine::ToHex(engine::RandomBytes(16));
    paid.product = product;
    paid.saleId = saleId;
    paid.date = ToDateTime(Now());
    if (!Keep(std::move(receipts))) return std::nullopt;
    return _receipts.back();
}

void Receipts::Finish(std::string_view id) {
    std::vector<Kept> receipts = _receipts;
    for (Kept& receipt : receipts) receipt.isFinished = receipt.isFinished || receipt.id == id;
    Keep(std::move(receipts));
}

bool Receipts::Keep(std::vector<Kept> receipts) {
    if (!_ledger->Keep({{std::string(record), engine::Write(receipts)}})) return false;
    _receipts = std::move(receipts);
    return true;
}

std::vector<StoreReceipt> Receipts::Unfinished() const {
    std::vector<StoreReceipt> unfinished;
    for (const Kept& receipt : _receipts)
        if (!receipt.isFinished) unfinished.push_back(receipt);
    return unfinished;
}

const StoreReceipt* Receipts::Find(std::string_view id) const {
    const auto found = std::ranges::find(_receipts, id, &Kept::id);
    return found == _receipts.end() ? nullptr : &*found;
}

const StoreReceipt* Receipts::FindLast(std::string_view product) const {
    const auto found = std::ranges::find(_receipts.rbegin(), _receipts.rend(), product, &Kept::product);
    return found == _receipts.rend() ? nullptr : &*found;
}

} // namespace game::standin
