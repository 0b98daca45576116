#include "src/activity_lib/cauldron/magic_data.h"

#include <bit>
#include <cstring>

namespace actlib {

namespace {

static_assert(std::endian::native == std::endian::little);

// The first colour is the units digit.
int digitsOf(const Potions& colours)
{
    int digits = 0;
    for (auto colour = colours.rbegin(); colour != colours.rend(); ++colour)
        digits = digits * 10 + *colour;
    return digits;
}

Potions coloursOf(int digits)
{
    Potions colours;
    for (; digits > 0; digits /= 10)
        colours.push_back(digits % 10);
    return colours;
}

template <typename Number> void appendNumber(std::string& bytes, Number number)
{
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

template <typename Number> bool takeNumber(std::string_view& bytes, Number& number)
{
    if (bytes.size() < sizeof number)
        return false;
    std::memcpy(&number, bytes.data(), sizeof number);
    bytes.remove_prefix(sizeof number);
    return true;
}

}

void MagicUserData::reset()
{
    ALBaseUserData::reset();
    saveOperateData({});
}

void MagicUserData::updateStepIndex(int index)
{
    if (index >= 1)
        step.set(index);
}

ShelfHistory MagicUserData::getOperateData() const
{
    return deserializeVector(vestra::UserDefaults::getInstance()->getDataForKey(prefix + ".operate"));
}

void MagicUserData::saveOperateData(const ShelfHistory& history)
{
    vestra::UserDefaults::getInstance()->setDataForKey(prefix + ".operate", serializeVector(history));
}

Potions MagicUserData::getCorrectSort() const { return coloursOf(correctSort); }

void MagicUserData::saveCorrectSort(const Potions& order) { correctSort.set(digitsOf(order)); }

Potions MagicUserData::getContainColor() const { return coloursOf(containColor); }

void MagicUserData::saveContainColor(const Potions& pool) { containColor.set(digitsOf(pool)); }

vestra::Data MagicUserData::serializeVector(const ShelfHistory& history)
{
    std::string bytes;
    appendNumber<uint64_t>(bytes, history.size());
    for (const Potions& row : history) {
        appendNumber<uint64_t>(bytes, row.size());
        for (const int colour : row)
            appendNumber<int32_t>(bytes, colour);
    }
    return { bytes.data(), bytes.size() };
}

ShelfHistory MagicUserData::deserializeVector(const vestra::Data& blob)
{
    std::string_view bytes = blob.text();
    ShelfHistory history;
    uint64_t rows = 0;
    for (takeNumber(bytes, rows); rows > 0; rows--) {
        uint64_t length = 0;
        if (!takeNumber(bytes, length) || length > bytes.size() / sizeof(int32_t))
            return {};
        for (int& colour : history.emplace_back(length))
            takeNumber(bytes, colour);
    }
    return history;
}

}
