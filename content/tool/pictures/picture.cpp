#include "content/tool/pictures/picture.h"

#include "platform/engine/texture/image.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <librsvg/rsvg.h>
#include <memory>
#include <numeric>

namespace content {

Area Picture::visible() const
{
    int left = width, right = -1, top = height, bottom = -1;
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            if (at(x, y)[3] == 0)
                continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = std::max(bottom, y);
        }
    }
    return right < 0 ? Area() : Area { left, top, right - left + 1, bottom - top + 1 };
}

void Picture::paste(const Picture& other, const Area& from, int x, int y)
{
    for (int row = 0; row < from.height; row++)
        std::copy_n(other.at(from.x, from.y + row), size_t(from.width) * 4, at(x, y + row));
}

void Picture::blend(const Picture& other, int x, int y)
{
    for (int row = 0; row < other.height; row++) {
        for (int column = 0; column < other.width; column++) {
            const uint8_t* over = other.at(column, row);
            uint8_t* under = at(x + column, y + row);
            unsigned above = over[3] * 255u, below = under[3] * (255u - over[3]);
            for (int i = 0; i < 3 && above + below > 0; i++)
                under[i] = static_cast<uint8_t>((over[i] * above + under[i] * below) / (above + below));
            under[3] = static_cast<uint8_t>((above + below) / 255);
        }
    }
}

void Picture::save(const Path& file) const
{
    vestra::Image image;
    if (!image.loadRaw(pixels.data(), pixels.size(), width, height, 8, false) || !image.savePng(file.string()))
        throw std::runtime_error("cannot write " + file.string());
}

// --- SVG -----------------------------------------------------------------------------------------------------------

template <auto release> struct Releaser {
    template <typename T> void operator()(T* object) const { release(object); }
};

// Libxml's words name the line: "... on line 12 column 3: ...".
static size_t lineIn(const std::string& message)
{
    size_t place = message.find("line ");
    return place == message.npos ? 0 : std::strtoul(message.c_str() + place + 5, nullptr, 10);
}

std::vector<Drawing> drawingsOf(const std::vector<Path>& files)
{
    std::vector<Drawing> drawings;
    for (const Path& file : files) {
        std::string name = file.stem().string();
        size_t open = name.find('{'), close = name.find('}');
        if (open == name.npos || close == name.npos) {
            drawings.push_back({ file, name, {} });
            continue;
        }
        for (const std::string& variant : kivcore::split(name.substr(open + 1, close - open - 1), ","))
            drawings.push_back({ file, name.substr(0, open) + variant + name.substr(close + 1), variant });
    }
    return drawings;
}

Picture Drawing::draw(const std::string& styleSheet) const
{
    std::string source = readFile(file);
    for (size_t place; !variant.empty() && (place = source.find("{}")) != source.npos;)
        source.replace(place, 2, variant);
    GError* fault = nullptr;
    auto check = [&](bool good) {
        if (good)
            return;
        std::string message = fault ? fault->message : "cannot be drawn";
        g_clear_error(&fault);
        throw ContentError(file, lineIn(message), message);
    };

    std::unique_ptr<RsvgHandle, Releaser<g_object_unref>> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(source.data()), source.size(), &fault));
    check(drawing != nullptr);
    auto* css = reinterpret_cast<const guint8*>(styleSheet.data());
    check(rsvg_handle_set_stylesheet(drawing.get(), css, styleSheet.size(), &fault));
    double width = 0, height = 0;
    check(rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height) && width >= 1 && height >= 1);

    Picture picture(static_cast<int>(std::ceil(width)), static_cast<int>(std::ceil(height)));
    std::unique_ptr<cairo_surface_t, Releaser<cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height));
    std::unique_ptr<cairo_t, Releaser<cairo_destroy>> canvas(cairo_create(surface.get()));
    RsvgRectangle whole { 0, 0, width, height };
    check(rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &fault));
    cairo_surface_flush(surface.get());

    const uint8_t* rows = cairo_image_surface_get_data(surface.get());
    int stride = cairo_image_surface_get_stride(surface.get());
    for (int y = 0; y < picture.height; y++) {
        for (int x = 0; x < picture.width; x++) {
            uint32_t premultiplied;
            std::memcpy(&premultiplied, rows + size_t(y) * stride + size_t(x) * 4, 4);
            unsigned alpha = premultiplied >> 24;
            auto channel = [&](int shift) {
                unsigned value = premultiplied >> shift & 255;
                return static_cast<uint8_t>(alpha ? std::min((value * 255 + alpha / 2) / alpha, 255u) : 0);
            };
            uint8_t* pixel = picture.at(x, y);
            pixel[0] = channel(16);
            pixel[1] = channel(8);
            pixel[2] = channel(0);
            pixel[3] = static_cast<uint8_t>(alpha);
        }
    }
    return picture;
}

// --- Packing -------------------------------------------------------------------------------------------------------

static Packing packInRows(const std::vector<Area>& areas, const std::vector<size_t>& order, int width)
{
    constexpr int gap = 4; // keeps neighbours apart also when the picture is drawn smaller
    Packing packing { width, 0, areas };
    int x = gap, y = gap, rowHeight = 0;
    for (size_t i : order) {
        const Area& area = areas[i];
        if (x + area.width + gap > width) {
            x = gap;
            y += rowHeight + gap;
            rowHeight = 0;
        }
        packing.places[i] = { x, y, area.width, area.height };
        x += area.width + gap;
        rowHeight = std::max(rowHeight, area.height);
    }
    packing.height = y + rowHeight + gap;
    return packing;
}

Packing pack(const std::vector<Area>& areas)
{
    std::vector<size_t> order(areas.size()); // the highest first
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) { return areas[a].height > areas[b].height; });

    int widest = 0;
    for (const Area& area : areas)
        widest = std::max(widest, area.width + 8);
    Packing best;
    for (int width = 64; width <= 4096; width += 64) {
        if (width < widest)
            continue;
        Packing packing = packInRows(areas, order, width);
        if (best.width == 0 || std::max(packing.width, packing.height) < std::max(best.width, best.height))
            best = std::move(packing);
    }
    return best;
}

}
