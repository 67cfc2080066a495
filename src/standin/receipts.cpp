#include "standin/receipts.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/crypto.h"
#include "engine/record/json.h"

namespace game::standin {

Receipts::Receipts(std::filesystem::path file) : _file(std::move(file)) {
    if (_file.empty()) return;
    _copy = _file.string() + ".copy";
    if (!Read(_file) && Read(_copy)) Keep(_receipts);
}

/// All of them or none.
bool Receipts::Read(const std::filesystem::path& file) {
    const auto content = engine::ReadFile(file);
    std::vector<Kept> receipts;
    const auto read = [&] { engine::Codec<std::vector<Kept>>::Read(engine::Json::Parse(*content), receipts); };
    if (!content || !engine::Guarded("the store's receipts", read)) return false;
    _receipts = std::move(receipts);
    return true;
}

engine::DateTime Receipts::Now() {
    return engine::DateTime(std::chrono::seconds(static_cast<int64_t>(engine::Clock::The().Utc())));
}

std::optional<StoreReceipt> Receipts::Pay(std::string_view product, std::string_view saleId) {
    std::vector<Kept> receipts = _receipts;
    Kept& paid = receipts.emplace_back();
    paid.id = engine::ToHex(engine::RandomBytes(16));
    paid.product = product;
    paid.saleId = saleId;
    paid.date = Now();
    if (!Keep(std::move(receipts))) return std::nullopt;
    return _receipts.back();
}

void Receipts::Finish(std::string_view id) {
    std::vector<Kept> receipts = _receipts;
    for (Kept& receipt : receipts) receipt.isFinished = receipt.isFinished || receipt.id == id;
    Keep(std::move(receipts));
}

/// Either as a whole or not at all.
bool Receipts::Keep(std::vector<Kept> receipts) {
    const std::string content = engine::Write(receipts).Write();
    if (!_file.empty()) {
        engine::WriteFile(_copy, content); // first, as the file itself decides
        if (!engine::WriteFile(_file, content)) return false;
    }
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
