/*
 * Turns SVG drawings into pictures, writes pictures as PNG and finds places for them on a shared
 * page. Drawing::draw renders through librsvg into a cairo surface, and fromPremultiplied changes
 * those pixels into the straight alpha that a Picture keeps. For a page, visible gives the area
 * worth keeping, pack gives each area its place and paste copies the pixels there. The result of
 * pack has to go through refuseOversized before a page is made from it, because pack reports a
 * failure only by its sizes.
 */
#include "content/tool/pictures/picture.h"

#include "content/tool/pictures/motifs.h"
#include "platform/base/file.h"

#include <algorithm>
#include <cmath>
#include <librsvg/rsvg.h>
#include <limits>
#include <map>
#include <memory>
#include <numeric>
#include <png.h>

namespace content {

Area Picture::visible() const
{
    // The bounds start inside out, so the first pixel with any alpha sets all four, and right
    // stays -1 when there is none. If columns 3 to 5 show, the width is 5 - 3 + 1 = 3.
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

// Replaces what was there, alpha included. Nothing is clipped: the area must lie inside the other
// picture, and its target inside this one.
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
            // The weights stay whole numbers by carrying a factor of 255. Alpha 128 over an opaque
            // pixel gives 32640 above and 32385 below, together 65025, and 65025 / 255 is the new
            // alpha 255. Where both are transparent the sum is 0, and the colour is left alone.
            unsigned above = over[3] * 255u, below = under[3] * (255u - over[3]);
            for (int i = 0; i < 3 && above + below > 0; i++)
                under[i] = static_cast<uint8_t>((over[i] * above + under[i] * below) / (above + below));
            under[3] = static_cast<uint8_t>((above + below) / 255);
        }
    }
}

Picture Picture::fromPremultiplied(const uint8_t* rows, int width, int height, int stride)
{
    Picture picture(width, height);
    for (int y = 0; y < height; y++) {
        // Rows are found by the stride, because a cairo surface may have padding after each row.
        const uint8_t* from = rows + size_t(y) * stride;
        uint8_t* to = picture.at(0, y);
        for (int x = 0; x < width; x++, from += 4, to += 4) {
            const unsigned alpha = to[3] = from[3];
            // Dividing by alpha undoes the premultiplying, and half of alpha is added to round: 64
            // at alpha 128 becomes (16320 + 64) / 128 = 128. The index 2 - i swaps blue and red.
            // Transparent pixels keep the zeros of the new picture.
            for (int i = 0; i < 3 && alpha > 0; i++)
                to[i] = static_cast<uint8_t>(std::min((from[2 - i] * 255u + alpha / 2) / alpha, 255u));
        }
    }
    return picture;
}

// Compressed lightly, because a writer waits for it after every change.
std::string Picture::png() const
{
    png_image image {};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // This is an upper bound, so one write is enough. The call then sets size to the bytes really
    // used, and the rest is cut off.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.data(), 0, nullptr))
        throw std::runtime_error(std::string("cannot encode a picture: ") + image.message);
    bytes.resize(size);
    return bytes;
}

void Picture::save(const Path& file) const
{
    if (!os::replaceFile(file.string(), png()))
        throw std::runtime_error("cannot write " + file.string());
}

// --- SVG -----------------------------------------------------------------------------------------------------------

template <auto release> struct Releaser {
    template <typename T> void operator()(T* object) const { release(object); }
};

// Libxml's words name the line: "... on line 12 column 3: ...".
static size_t lineIn(const std::string& message)
{
    // The number begins five characters after the start of "line ", and reading stops at the space
    // behind it. A message without a line gives 0.
    size_t place = message.find("line ");
    return place == message.npos ? 0 : std::strtoul(message.c_str() + place + 5, nullptr, 10);
}

Picture Drawing::draw(const std::string& styleSheet) const
{
    const std::string svg = withMotifs(source, file);
    GError* fault = nullptr;
    auto check = [&](bool good) {
        if (good)
            return;
        // The message is copied first, since clearing the error frees it. A drawing refused for
        // its size may leave no error, hence the words in reserve.
        std::string message = fault ? fault->message : "cannot be drawn";
        g_clear_error(&fault);
        throw ContentError(file, lineIn(message), message);
    };

    std::unique_ptr<RsvgHandle, Releaser<g_object_unref>> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &fault));
    check(drawing != nullptr);
    auto* css = reinterpret_cast<const guint8*>(styleSheet.data());
    check(rsvg_handle_set_stylesheet(drawing.get(), css, styleSheet.size(), &fault));
    double width = 0, height = 0;
    check(rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height) && width >= 1 && height >= 1);

    // A width of 20.5 gets 21 columns, so the last, partly covered one is not lost.
    const int columns = static_cast<int>(std::ceil(width)), rows = static_cast<int>(std::ceil(height));
    std::unique_ptr<cairo_surface_t, Releaser<cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, columns, rows));
    std::unique_ptr<cairo_t, Releaser<cairo_destroy>> canvas(cairo_create(surface.get()));
    RsvgRectangle whole { 0, 0, width, height };
    check(rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &fault));
    // Cairo may hold back drawing until it is flushed, and the next step reads the memory
    // directly.
    cairo_surface_flush(surface.get());

    return Picture::fromPremultiplied(
        cairo_image_surface_get_data(surface.get()), columns, rows, cairo_image_surface_get_stride(surface.get()));
}

// --- Packing -------------------------------------------------------------------------------------------------------

static constexpr int largestSide = 4096;

// Each picture goes as high up as there is room for it, so small ones fill the gaps beside large ones.
static Packing packInColumns(const std::vector<Area>& areas, const std::vector<size_t>& order, int width)
{
    constexpr int gap = 4; // keeps neighbours apart also when the picture is drawn smaller
    Packing packing { width, gap, areas };
    std::map<int, int> freeFrom { { gap, gap } }; // from each x until the next, the first free y
    for (size_t i : order) {
        const int reach = areas[i].width + gap;
        int x = 0, y = std::numeric_limits<int>::max();
        for (auto first = freeFrom.begin(); first != freeFrom.end() && first->first + reach <= width; ++first) {
            int top = 0;
            // The area must stand below everything in its span, so the largest free y under it
            // counts. Of equally high places the leftmost wins.
            for (auto under = first; under != freeFrom.end() && under->first < first->first + reach; ++under)
                top = std::max(top, under->second);
            if (top < y)
                x = first->first, y = top;
        }
        packing.places[i] = { x, y, areas[i].width, areas[i].height };
        // What remains to the right keeps the height it had. From {4: 4}, an area of 20 x 10 has a
        // reach of 24: 28 gets 4, and 4 gets 4 + 10 + 4 = 18.
        const auto after = freeFrom.emplace(x + reach, std::prev(freeFrom.upper_bound(x + reach))->second).first;
        freeFrom.erase(freeFrom.find(x), after);
        freeFrom[x] = y + areas[i].height + gap;
        packing.height = std::max(packing.height, freeFrom[x]);
    }
    return packing;
}

// The page with the fewest pixels is the best, unless it is a long strip.
static int64_t costOf(const Packing& packing)
{
    const auto [shorter, longer] = std::minmax(packing.width, packing.height);
    // A strip is charged as if it were half as wide as long: 256 x 1024 costs 1024 * 512. A page
    // that is too long costs more than any that fits.
    const int64_t pixels = int64_t { longer } * std::max(shorter, longer / 2);
    return longer > largestSide ? pixels + int64_t { largestSide } * largestSide : pixels;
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
    for (int width = 64; width <= largestSide; width += 64) {
        // packInColumns finds a place for each area only if the widest fits with a gap of 4 on
        // both sides. If no width is enough, best keeps its width of 0.
        if (width < widest)
            continue;
        Packing packing = packInColumns(areas, order, width);
        if (best.width == 0 || costOf(packing) < costOf(best))
            best = std::move(packing);
    }
    return best;
}

void refuseOversized(const Packing& packing, const std::string& name)
{
    if (packing.width == 0 || packing.height > largestSide)
        throw std::runtime_error(name + " does not fit on a page of " + std::to_string(largestSide) + " pixels a side");
}

}
