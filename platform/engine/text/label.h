// A text in a bitmap font, a TrueType file or a font of the system; the three may change at any time.
//
// Its size is right at once after every change, without a scene and without drawing.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/text/localization.h"
#include "platform/engine/text/text_layout.h"

#include <deque>
#include <string>
#include <vector>

namespace vestra {

class BitmapFontAtlas;
class FontAtlas;
class Texture2D;
class VectorFont;
struct Glyph;

struct TrueTypeFont {
    std::string file;
    float size = 0;
};

class Label : public Node, public BlendProtocol, public DelayDrawProtocol {
public:
    static Label* create();
    static Label* create(const std::string& text, const std::string& systemFont, float size);
    Label();
    bool init() override { return Node::init(); }
    ~Label() override;

    virtual void setString(const std::string& text); // UTF-8 with line feeds
    const std::string& getString() const { return text; }

    // --- Font: one that can't be loaded leaves the former ----------------------------------------------------------
    bool setBitmapFont(const std::string& path, float size = 0); // size 0: the one in the file
    const std::string& getBitmapFont() const { return bitmapFont; } // empty while another kind of font is used
    void setBitmapFontSize(float size);
    float getBitmapFontSize() const;

    bool setTrueTypeFont(const TrueTypeFont& font); // a font of the system stands in for a missing file
    const TrueTypeFont& getTrueTypeFont() const { return trueTypeFont; }

    void setSystemFontName(const std::string& name); // a TrueType file when a file of that name exists
    void setSystemFontSize(float size);
    const std::string& getSystemFontName() const { return systemFont.file; }
    float getSystemFontSize() const { return systemFont.size; }

    // --- Box: a side of 0 is as long as the text -------------------------------------------------------------------
    void setDimensions(float width, float height);
    Size getDimensions() const { return { box.width, box.height }; }
    void setAlignment(int horizontal, int vertical); // 0, 1, 2: left or top, centre, right or bottom
    void setHorizontalAlignment(int value) { setAlignment(value, box.vertical); }
    void setVerticalAlignment(int value);
    int getHorizontalAlignment() const { return box.horizontal; }
    void setReadingAlignment(int value); // 0 and 2: where the text's first letter begins and ends a line, whatever its script
    int getVerticalAlignment() const { return box.vertical; }
    void enableWrap(bool on);
    bool isWrapEnabled() const { return box.wrap; }
    void setLineSpacing(float spacing); // between lines
    float getLineSpacing() const { return box.lineSpacing; }
    // The box has room for so many lines; a longer text shrinks, at most to half of its size. With 0 it never shrinks.
    void setLineLimit(int lines);
    float getFitScale() const { return fitScale; }
    const TextLayout& getLayout() const { return layout; }
    std::u32string missingLetters() const; // Those that the font can't draw.

    // --- Look: text colour and outline are for TrueType and system fonts -------------------------------------------
    void setTextColor(const Color4B& value);
    const Color4B& getTextColor() const { return textColor; }
    void setOutline(const Color4B& value, int width); // below 1: none
    const Color4B& getOutlineColor() const { return outlineColor; }
    int getOutlineWidth() const { return outlineWidth; }
    void setBlendFunc(const BlendFunc& value) override;
    const BlendFunc& getBlendFunc() const override { return blend; }
    bool isOpacityModifyRGB() const override { return true; }

    // --- Localisation: a key in place of a text, and a font for each language ----------------------------------------
    void setLocalizationString(const std::string& key);
    std::string getLocalizationString(const std::string& key) const; // its text in the current language
    void setLocalizationModel(const LocalizationModel& model);
    void setLocalizationModelV2(const LocalizationModelV2& model);
    void setLocalizationFonts(const LocalizationFonts& fonts);
    void setDefaultFont(const std::string& path); // for languages without a bitmap font of their own
    void setFontOptConfig(const FontOptConfig& config);
    const LocalizationModel& getLocalizationModel() const { return localized.model; }
    const LocalizationModelV2& getLocalizationModelV2() const { return localized.modelV2; }
    const LocalizationFonts& getLocalizationFonts() const { return localized.fonts; }
    const std::string& getDefaultFont() const { return localized.defaultFont; }
    const FontOptConfig& getFontOptConfig() const { return localized.optimised; }
    const std::string& getLocalizationKey() const { return localized.key; }

    void updateStringAndFont();
    // Puts the texts of four keys in the places marked "#!1" to "#!4".
    void updatePlaceHolderContent(const std::string& a1, const std::string& a2, const std::string& a3, const std::string& a4);
    void updateLabelWithBatchEnd(); // the fonts of the label's merge area have changed
    bool onMergeFinished(const MergeResult&) override
    {
        updateLabelWithBatchEnd();
        return false;
    }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;
    void delayDraw() override;

protected:
    void updateColor() override { quadsDirty = true; }

private:
    struct Localized {
        LocalizationModel model;
        LocalizationModelV2 modelV2;
        LocalizationFonts fonts;
        std::string defaultFont;
        FontOptConfig optimised;
        bool choosesFont = false; // a default font or a font table was given
        std::string key;
        std::string placeholderTemplate;
        std::vector<std::string> placeholders; // none, or four
    };

    // Glyphs of one page, drawn by one command.
    struct Batch {
        RefPtr<Texture2D> texture;
        std::vector<Quad> quads;
        QuadCommand command;
    };

    void showText(const std::string& newText);
    bool useVectorFont(const TrueTypeFont& font);
    bool loadBitmapFont(const std::string& path);
    void checkMergedFont();
    FontAtlas* atlas() const;
    float glyphScale() const;
    void layOut();
    TextLayout layOutAtScale(const std::u32string& characters, FontAtlas& font) const;

    void useOptimisedFont();
    bool usesOptimisedFont() const;
    void followLanguage();

    void buildQuads();
    void addText(const Color4B& color, int outline);
    Batch& batchOf(Texture2D* texture, size_t first);
    static Quad quadOf(const Glyph& glyph, const Texture2D& texture, Vec2 pen, float scale);
    void paint(Quad& quad, Color4B color, const Texture2D& texture) const;
    void addCommands(Renderer* renderer);

    std::string text;
    TextBox box;
    bool alignsByText = false;
    TextLayout layout;
    int lineLimit = 0;
    float fitScale = 1;

    // At most one of the two is set. Without either, nothing is drawn.
    RefPtr<BitmapFontAtlas> bitmapAtlas;
    RefPtr<VectorFont> vectorFont;
    std::string bitmapFont;
    float bitmapFontSize = 0;
    TrueTypeFont trueTypeFont, systemFont;

    Color4B textColor = Color4B::WHITE, outlineColor;
    int outlineWidth = 0;
    BlendFunc blend = BlendFunc::ALPHA_PREMULTIPLIED;

    Localized localized;

    std::deque<Batch> batches;
    bool quadsDirty = true;
    Mat4 drawTransform;
};

}
