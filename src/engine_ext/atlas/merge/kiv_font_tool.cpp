/*
 * Cuts a font down in steps that hand one shared job along. The caller's thread looks up the
 * glyphs, a worker lays out the rows, the engine thread draws them into a picture, and a worker
 * writes the picture and its description. Each step is started by the end of the one before, so no
 * two of them touch the job at once. Wherever the chain breaks off, the callback is told so.
 */
#include "src/engine_ext/atlas/merge/kiv_font_tool.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/task_pool.h"
#include "platform/engine/draw/render_texture.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/text/bitmap_font.h"
#include "src/engine_ext/atlas/merge/font_page.h"
#include "src/engine_ext/atlas/merge/merge_utils.h"

namespace mtp {

using vestra::RefPtr;
using vestra::TaskPool;

namespace {

// The engine thread and the worker take turns with it.
struct FontJob {
    RefPtr<vestra::BitmapFontAtlas> atlas; // let go on the engine thread, once the page is drawn
    vestra::FontDescription font;
    std::string folder, name;
    std::function<void(bool)> done;
    // The first has the glyphs at their places in the old atlas, the second at those on the new
    // page.
    GlyphTable found, drawn;
    CharMapResult layout;
    RefPtr<vestra::Image> page;
    // Carries the worker's result over to the final callback.
    bool written = false;
};

// A sprite for each glyph at its new place, which goes into `drawn`.
vestra::Node* renderNode(FontJob& job)
{
    vestra::Node* node = vestra::Node::create();
    node->setContentSize(vestra::Size(job.layout.width, job.layout.height));
    const float rowHeight = tallestOf(job.found) + job.font.spacingY;
    float y = job.font.spacingY;
    for (const std::u32string& row : job.layout.rows) {
        float x = job.font.spacingX;
        for (const char32_t code : row) {
            // A copy, because U and V change below while `found` must keep the old places.
            vestra::Glyph glyph = job.found.at(code);
            vestra::Texture2D* source = job.atlas->getTexture(glyph.page);
            // A glyph whose texture is missing or too small for it is passed over and takes no
            // room in the row. It stays in `found` but does not get into `drawn`.
            if (!source || glyph.U + glyph.width > source->getPixelWidth() || glyph.V + glyph.height > source->getPixelHeight())
                continue;
            // A glyph without an area, as a space may be, needs no sprite. It still goes into
            // `drawn`, or the new font would lose its advance.
            if (glyph.width > 0 && glyph.height > 0) {
                auto* sprite = vestra::Sprite::createWithSpriteFrame(
                    vestra::SpriteFrame::create(source, { glyph.U, glyph.V, glyph.width, glyph.height }));
                sprite->setAnchorPoint({ 0, 1 });
                // Here y counts down from the top of the page, while the node counts up from the
                // bottom: on a page 90 high, y = 2 puts the sprite's upper edge at 88.
                sprite->setPosition(x, job.layout.height - y);
                node->addChild(sprite);
            }
            // U takes the old x while x moves on: from x = 2, a width of 10 and a gap of 2 give U
            // = 2 and x = 14.
            glyph.U = std::exchange(x, x + glyph.width + job.font.spacingX);
            glyph.V = y;
            job.drawn[code] = glyph;
        }
        y += rowHeight;
    }
    return node;
}

void straightenAlpha(vestra::Image& page)
{
    for (uint8_t *pixel = page.getData(), *end = pixel + page.getLength(); pixel < end; pixel += 4) {
        // Undoes the premultiplication: 64 with alpha 128 becomes 64 * 255 / 128 = 127. Alpha 0
        // must not be divided by, and the limit keeps a channel larger than its alpha from
        // overflowing the byte.
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = pixel[3] ? std::min(pixel[channel] * 255 / pixel[3], 255) : 0;
    }
}

bool writeFiles(const FontJob& job)
{
    const std::string pageFile = pageNameOfFont(job.name);
    const std::string text
        = generateFNTContent(pageFile, job.font, job.found.size(), job.drawn, job.layout.width, job.layout.height);
    straightenAlpha(*job.page);
    // The page goes first. If it fails, the description is not written, so no new description
    // names a page that was not saved.
    return job.page->savePng(job.folder + pageFile)
        && vestra::FileUtils::getInstance()->writeStringToFile(text, job.folder + job.name);
}

void drawAndSave(const std::shared_ptr<FontJob>& job)
{
    if (job->layout.width >= 1 && job->layout.height >= 1)
        job->page = KivFontTool::captureNode(renderNode(*job), 1);
    job->atlas = nullptr;
    if (!job->page)
        return job->done(false);
    TaskPool::enqueue(
        TaskPool::Others, [job] { job->written = writeFiles(*job); }, [job] { job->done(job->written); });
}

}

KivFontTool* KivFontTool::getInstance() { return os::singleton<KivFontTool>(); }

KivFontTool::KivFontTool() : folder(prepareMergeFolder()) { }

bool KivFontTool::createUserLetterWithNewAtlasName(
    const std::string& fontPath, const std::string& newAtlasName, const std::string& characters, std::function<void(bool)> done)
{
    const auto job = std::make_shared<FontJob>(FontJob { .folder = folder, .name = newAtlasName, .done = std::move(done) });
    if (const auto font = vestra::BitmapFont::create(fontPath);
        font && isValidUtf8(characters) && (job->atlas = font->createAtlas())) {
        job->font = font->getDescription();
        CodePoints wanted;
        stringInsertToUtf32CodePoint(characters, wanted);
        for (const char32_t code : wanted) {
            if (vestra::Glyph glyph; job->atlas->getGlyph(code, glyph))
                job->found[code] = glyph;
        }
    }
    // A font that did not load, malformed characters, a failed atlas and characters that the font
    // lacks all end here, since each leaves `found` empty.
    if (job->found.empty()) {
        job->done(false);
        return false;
    }
    TaskPool::enqueue(
        TaskPool::Others, [job] { job->layout = generateCharacterMapMinimum(job->font, job->found); },
        [job] { drawAndSave(job); });
    return true;
}

RefPtr<vestra::Image> KivFontTool::captureNode(vestra::Node* node, float scale)
{
    const vestra::Size size = node->getContentSize() * scale;
    const RefPtr<vestra::RenderTexture> target
        = vestra::RenderTexture::create(static_cast<int>(size.width), static_cast<int>(size.height));
    if (!target)
        return nullptr;
    vestra::Director* director = vestra::Director::getInstance();
    director->zeroNextDelta();
    const vestra::Vec2 position = node->getPosition(), oldScale { node->getScaleX(), node->getScaleY() };
    // Brings the node's lower left corner to the origin of the target. A node of 100 by 60 with a
    // centred anchor, its own scale 1 and `scale` 2 goes to (100, 60).
    node->setPosition(node->isIgnoreAnchorPointForPosition() ? vestra::Vec2() : node->getAnchorPointInPoints() * scale);
    node->setScale(oldScale.x * scale, oldScale.y * scale);
    target->beginWithClear(0, 0, 0, 0);
    node->visit();
    target->end();
    director->getRenderer()->render();
    // The node belongs to the caller, so it gets back its place and scale once the drawing is
    // done.
    node->setPosition(position);
    node->setScale(oldScale.x, oldScale.y);
    return target->readImage();
}

}
