// The liquids must be told apart at a glance, also by eyes that lack one kind of colour.
#include "src/kiv_core/formats/csv_table.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

namespace {

using Triple = std::array<double, 3>;
using Matrix = std::array<Triple, 3>;

// What is left of red, green and blue (linear light) for each kind of sight, after Machado, Oliveira and Fernandes.
constexpr Matrix sights[] = {
    { { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } } },
    { { { 0.152286, 1.052583, -0.204868 }, { 0.114503, 0.786281, 0.099216 }, { -0.003882, -0.048116, 1.051998 } } },
    { { { 0.367322, 0.860646, -0.227968 }, { 0.280085, 0.672501, 0.047413 }, { -0.011820, 0.042940, 0.968881 } } },
    { { { 1.255528, -0.076749, -0.178779 }, { -0.078411, 0.930809, 0.147602 }, { 0.004733, 0.691367, 0.303900 } } },
};

double dot(const Triple& a, const Triple& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

// Lightness and the two axes of hue (CIE L*a*b*).
Triple seen(const std::string& color, const Matrix& sight)
{
    Triple light, left;
    for (int i = 0; i < 3; i++) {
        double value = std::stoi(color.substr(1 + 2 * i, 2), nullptr, 16) / 255.0;
        light[i] = value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    }
    for (int i = 0; i < 3; i++)
        left[i] = std::clamp(dot(sight[i], light), 0.0, 1.0);
    auto root = [](double t) { return t > 0.008856 ? std::cbrt(t) : 7.787 * t + 16 / 116.0; };
    double x = root(dot({ 0.4124, 0.3576, 0.1805 }, left) / 0.95047);
    double y = root(dot({ 0.2126, 0.7152, 0.0722 }, left));
    double z = root(dot({ 0.0193, 0.1192, 0.9505 }, left) / 1.08883);
    return { 116 * y - 16, 500 * (x - y), 200 * (y - z) };
}

// The distance of 1994: strong colours must differ more to look different.
double distance(const Triple& a, const Triple& b)
{
    double first = std::hypot(a[1], a[2]), second = std::hypot(b[1], b[2]), mean = std::sqrt(first * second);
    double hue = std::max(0.0, std::pow(a[1] - b[1], 2) + std::pow(a[2] - b[2], 2) - std::pow(first - second, 2));
    return std::sqrt(
        std::pow(a[0] - b[0], 2) + std::pow((first - second) / (1 + 0.045 * mean), 2) + hue / std::pow(1 + 0.015 * mean, 2));
}

TEST(Liquids, areToldApartByEveryEye)
{
    std::ifstream file(SOURCE_FOLDER "/build/content/颜色配置.csv");
    kivcore::CsvTable table(std::string(std::istreambuf_iterator<char>(file), {}));
    ASSERT_GE(table.rows().size(), 12u);
    for (const Matrix& sight : sights) {
        for (size_t i = 0; i < table.rows().size(); i++) {
            for (size_t k = 0; k < i; k++) {
                double apart = distance(seen(table.text(i, 1), sight), seen(table.text(k, 1), sight));
                EXPECT_GT(apart, 10) << table.text(i, 3) << " and " << table.text(k, 3);
            }
        }
    }
}

}
