/*
 * Turns encoded pictures into rows of RGB or RGBA bytes without padding, and writes such rows as
 * PNG. `loadFile` hands its bytes to `loadData`, where `decode` picks a library by the first bytes
 * and collects the result in a `Decoded`. A non-empty `fault` there means failure, and the image
 * keeps its former pixels. Decoded pictures with alpha are premultiplied, while `loadRaw` takes
 * the caller's word for it.
 */
#include "platform/engine/texture/image.h"

#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <csetjmp>
#include <cstdio>
#include <cstring>

#include <jerror.h>
#include <jpeglib.h>
#include <png.h>
#include <webp/decode.h>

namespace vestra {

namespace {

// Limits the area, not the sides: 16384 x 4096 just passes. With four bytes per pixel that is 256
// MiB.
constexpr uint64_t mostPixels = 8192 * 8192; // what a damaged header may ask for

struct Decoded {
    std::vector<uint8_t> pixels;
    int width = 0, height = 0;
    bool hasAlpha = false;
    std::string fault; // why there are none

    // Each decoder calls this before it writes pixels. The product is taken in 64 bits, since
    // 70000 x 70000 would wrap around in 32 and could slip under the limit.
    bool reserve(uint32_t newWidth, uint32_t newHeight, bool alpha)
    {
        if (newWidth == 0 || newHeight == 0 || static_cast<uint64_t>(newWidth) * newHeight > mostPixels) {
            fault = "a size of " + std::to_string(newWidth) + " x " + std::to_string(newHeight);
            return false;
        }
        width = static_cast<int>(newWidth);
        height = static_cast<int>(newHeight);
        hasAlpha = alpha;
        pixels.resize(static_cast<size_t>(newWidth) * newHeight * (alpha ? 4 : 3));
        return true;
    }
    uint8_t* row(size_t y) { return &pixels[y * width * (hasAlpha ? 4 : 3)]; }
};

struct Source {
    const uint8_t* bytes;
    size_t length;
};

// The libraries leave on an error by a jump. So nothing with a destructor is made between the jump's two ends.

// --- PNG --------------------------------------------------------------------------------------------------------------

void failPng(png_structp png, png_const_charp words)
{
    // The words are copied before the jump. libpng requires that this function does not return.
    static_cast<Decoded*>(png_get_error_ptr(png))->fault = words;
    png_longjmp(png, 1);
}

void ignorePngWarning(png_structp, png_const_charp) { }

// libpng asks for exact counts. `png_error` does not come back, so the copy below runs only when
// enough bytes are left.
void readPngBytes(png_structp png, png_bytep out, size_t count)
{
    auto* source = static_cast<Source*>(png_get_io_ptr(png));
    if (count > source->length)
        png_error(png, "it ends too early");
    std::memcpy(out, source->bytes, count);
    source->bytes += count;
    source->length -= count;
}

// `source` is a copy that the reader advances, so the caller's stays as it was. `out` lives in the
// caller, outside the jump, and is destroyed in the normal way.
void decodePng(Source source, Decoded& out)
{
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &out, failPng, ignorePngWarning);
    png_infop info = png_create_info_struct(png);
    // Set before reading starts, since any later call may jump here. `png` and `info` are not
    // assigned after this point, so their values still hold after a jump.
    if (setjmp(png_jmpbuf(png))) {
        png_destroy_read_struct(&png, &info, nullptr);
        return;
    }
    png_set_read_fn(png, &source, readPngBytes);
    png_read_info(png, info);

    png_set_expand(png); // palettes, few bits and transparent colours
    png_set_scale_16(png);
    // Grey becomes RGB, so that only three or four channels are left, as `Decoded` expects.
    if (!(png_get_color_type(png, info) & PNG_COLOR_MASK_COLOR))
        png_set_gray_to_rgb(png);
    // An interlaced picture takes seven passes, others one. Each pass adds pixels to the rows of
    // the one before, so all rows must stay in memory.
    const int passes = png_set_interlace_handling(png);
    // Has to follow the transformations: only then does the colour type describe the output, for
    // example alpha for a palette with transparent entries.
    png_read_update_info(png, info);
    if (out.reserve(png_get_image_width(png, info), png_get_image_height(png, info),
            png_get_color_type(png, info) & PNG_COLOR_MASK_ALPHA)) {
        for (int pass = 0; pass < passes; ++pass) {
            for (int y = 0; y < out.height; ++y)
                png_read_row(png, out.row(y), nullptr);
        }
        // Reads on to the end of the file. An error there still sets `fault`, and the picture is
        // refused although its rows are complete.
        png_read_end(png, nullptr);
    }
    png_destroy_read_struct(&png, &info, nullptr);
}

// --- JPEG -------------------------------------------------------------------------------------------------------------

struct JpegErrors {
    jpeg_error_mgr manager; // first, so that the library's pointer leads here
    std::jmp_buf jump;
    Decoded* out;
};

// Replaces the library's own handler, which would end the program.
void failJpeg(j_common_ptr jpeg)
{
    auto* errors = reinterpret_cast<JpegErrors*>(jpeg->err);
    char words[JMSG_LENGTH_MAX];
    jpeg->err->format_message(jpeg, words);
    errors->out->fault = words;
    std::longjmp(errors->jump, 1);
}

void hearJpegMessage(j_common_ptr jpeg, int)
{
    // Other warnings and trace messages are ignored, and decoding goes on.
    if (jpeg->err->msg_code == JWRN_JPEG_EOF) // the rest would be grey
        failJpeg(jpeg);
}

void decodeJpeg(Source source, Decoded& out)
{
    jpeg_decompress_struct jpeg;
    JpegErrors errors;
    errors.out = &out;
    // This fills in the whole manager, so the two handlers are replaced after it.
    jpeg.err = jpeg_std_error(&errors.manager);
    errors.manager.error_exit = failJpeg;
    errors.manager.emit_message = hearJpegMessage;
    if (setjmp(errors.jump)) {
        jpeg_destroy_decompress(&jpeg);
        return;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, source.bytes, source.length);
    jpeg_read_header(&jpeg, TRUE);
    // Reading the header sets a default colour space, so this must come after it. Grey pictures
    // are widened to RGB; a conversion that the library lacks ends in `failJpeg`.
    jpeg.out_color_space = JCS_RGB;
    if (out.reserve(jpeg.image_width, jpeg.image_height, false)) {
        jpeg_start_decompress(&jpeg);
        // The library advances `output_scanline` itself with each row it delivers.
        while (jpeg.output_scanline < jpeg.output_height) {
            JSAMPROW row = out.row(jpeg.output_scanline);
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
    }
    jpeg_destroy_decompress(&jpeg);
}

// --- WebP -------------------------------------------------------------------------------------------------------------

void decodeWebp(Source source, Decoded& out)
{
    WebPBitstreamFeatures features;
    if (WebPGetFeatures(source.bytes, source.length, &features) != VP8_STATUS_OK || features.has_animation) {
        out.fault = "no still picture";
        return;
    }
    if (!out.reserve(features.width, features.height, features.has_alpha))
        return;
    const auto decode = features.has_alpha ? WebPDecodeRGBAInto : WebPDecodeRGBInto;
    // The same row length as in `Decoded::row`, without padding.
    const int stride = features.width * (features.has_alpha ? 4 : 3);
    if (!decode(source.bytes, source.length, out.pixels.data(), out.pixels.size(), stride))
        out.fault = "its data is damaged";
}

// --- Which of them ----------------------------------------------------------------------------------------------------

Decoded decode(Source source)
{
    // The view knows its length, so short data fails the comparisons and nothing is read past its
    // end. In WebP, bytes 4 to 7 between the two words hold a length and are not compared.
    Decoded result;
    const std::string_view text(reinterpret_cast<const char*>(source.bytes), source.length);
    if (text.starts_with("\x89PNG"))
        decodePng(source, result);
    else if (text.starts_with("\xff\xd8"))
        decodeJpeg(source, result);
    else if (text.starts_with("RIFF") && text.substr(0, 12).ends_with("WEBP"))
        decodeWebp(source, result);
    else
        result.fault = source.length == 0 ? "it is empty" : "no PNG, JPEG or WebP";
    return result;
}

void premultiply(std::vector<uint8_t>& rgba)
{
    for (size_t i = 0; i < rgba.size(); i += 4) {
        // Adding 1 lets a shift replace the division by 255 and keeps the ends exact: with alpha
        // 255, 200 stays 200; with 0 it becomes 0; with 128 it is 200 * 129 >> 8 = 100.
        const unsigned factor = rgba[i + 3] + 1;
        for (size_t channel = i; channel < i + 3; ++channel)
            rgba[channel] = static_cast<uint8_t>(rgba[channel] * factor >> 8);
    }
}

}

// --- Image ------------------------------------------------------------------------------------------------------------

bool Image::loadFile(const std::string& file)
{
    const Data data = FileUtils::getInstance()->getDataFromFile(file);
    // Set before decoding, so that the log can name the file; it stays set after a failure.
    path = file;
    return loadData(data.getBytes(), data.getSize());
}

bool Image::loadData(const void* bytes, size_t length)
{
    Decoded decoded = decode({ static_cast<const uint8_t*>(bytes), length });
    if (!decoded.fault.empty()) {
        os::log(os::LogError, "image", "not a picture: " + path + ": " + decoded.fault);
        return false;
    }
    pixels = std::move(decoded.pixels);
    width = decoded.width;
    height = decoded.height;
    format = decoded.hasAlpha ? PixelFormat::RGBA8888 : PixelFormat::RGB888;
    premultiplied = decoded.hasAlpha;
    if (premultiplied)
        premultiply(pixels);
    return true;
}

bool Image::loadRaw(const void* rgba, size_t length, int newWidth, int newHeight, int, bool isPremultiplied)
{
    // Four bytes per pixel are required whatever the unnamed parameter says: 100 x 50 needs 20000.
    // Bytes beyond that are ignored.
    if (!rgba || newWidth <= 0 || newHeight <= 0 || length < static_cast<size_t>(newWidth) * newHeight * 4)
        return false;
    const auto* bytes = static_cast<const uint8_t*>(rgba);
    pixels.assign(bytes, bytes + static_cast<size_t>(newWidth) * newHeight * 4);
    width = newWidth;
    height = newHeight;
    format = PixelFormat::RGBA8888;
    premultiplied = isPremultiplied;
    return true;
}

bool Image::savePng(const std::string& file, bool keepAlpha) const
{
    if (pixels.empty())
        return false;
    std::vector<uint8_t> opaque;
    const uint8_t* source = pixels.data();
    const bool withAlpha = hasAlpha() && keepAlpha;
    // Only the alpha byte is dropped. Colours that were premultiplied stay so, and the picture
    // looks as if laid on black.
    if (hasAlpha() && !keepAlpha) {
        opaque.reserve(pixels.size() / 4 * 3);
        for (size_t i = 0; i < pixels.size(); i += 4)
            opaque.insert(opaque.end(), &pixels[i], &pixels[i] + 3);
        source = opaque.data();
    }

    png_image png {};
    png.version = PNG_IMAGE_VERSION;
    png.width = width;
    png.height = height;
    png.format = withAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    // An upper bound for the compressed size. Writing puts the real size into `size`, and the
    // string is then cut to it.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    std::string content(size, '\0');
    if (!png_image_write_to_memory(&png, content.data(), &size, 0, source, 0, nullptr))
        return false;
    content.resize(size);
    return os::replaceFile(file, content);
}

}
