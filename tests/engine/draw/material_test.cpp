// Sprites drawn by a material file's shaders.

#include "platform/engine/draw/sprite.h"
#include "platform/engine/render/custom_material.h"
#include "tests/engine/draw/pictures.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/stage.h"

using namespace vestra;

namespace {

// Uses u_projection without declaring it, so the declaration has to be put in front of this text
// before it is compiled.
const char* const vertexShader = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
varying vec2 v_texCoord;
void main()
{
    gl_Position = u_projection * a_position;
    v_texCoord = a_texCoord;
}
)";

// Reads a single point, a quarter into the rectangle given by the two u_texRect uniforms, so the
// whole sprite takes one colour. With GLOWING defined, u_share 1 gives u_glow alone and 0 the
// picture's colour. The term with u_time adds nothing to the result.
const char* const fragmentShader = R"(
varying vec2 v_texCoord;
uniform sampler2D u_own;
uniform vec2 u_texRectOffset;
uniform vec2 u_texRectSize;
uniform vec3 u_glow;
uniform float u_share;
uniform float u_time;
void main()
{
    vec4 picture = texture2D(u_own, u_texRectOffset + vec2(0.25, 0.25) * u_texRectSize);
#ifdef GLOWING
    gl_FragColor = vec4(mix(picture.rgb, u_glow, u_share) + u_time * 0.0, 1.0);
#else
    gl_FragColor = picture;
#endif
}
)";

// Both renderState blocks, the technique's and the pass's, feed one blend function. With
// editorTexture the sampler takes the sprite's own texture, not the path. The editorUniforms
// decide which parameters are listed: u_share is, u_glow is not.
const char* const materialFile = R"(
// a comment
material glow
{
    technique t1
    {
        renderState
        {
            blendSrc = src_alpha
        }
        pass p1
        {
            shader
            {
                vertexShader = a.vert
                fragmentShader = a.frag
                defines = OTHER;GLOWING
                sampler u_own
                {
                    path = unused.png
                    editorTexture = true
                    wrapS = REPEAT
                }
            }
            editorUniforms
            {
                u_share = true
                u_glow = false
            }
            uniforms
            {
                u_share = 1
                u_glow = 0, 1, 0
            }
            renderState {
                blend = true
                blendDst = nonsense
                cullFace = true
            }
        }
    }
}
)";

}

TEST(Properties, readsNestedBlocksInTheirOrder)
{
    // The text itself becomes a block without a name. nextNamespace() moves on with each call and
    // gives null after the last block, so a second call here finds nothing.
    const RefPtr<Properties> top = Properties::read(materialFile);
    ASSERT_TRUE(top);
    EXPECT_EQ(top->getNamespace(), "");
    Properties* material = top->nextNamespace();
    ASSERT_TRUE(material);
    EXPECT_EQ(material->getNamespace(), "material");
    EXPECT_EQ(material->getId(), "glow");
    EXPECT_FALSE(top->nextNamespace());

    // The type follows from the value: b is a vector despite its uneven spaces, but one part that
    // is no number makes c text. A key with nothing after its = is still present, so e does not
    // take the default, while the absent f does.
    const RefPtr<Properties> values = Properties::read("a = 1.5\nb=1, 2 ,3\nc = 1,2,x\nd = true\ne =\n");
    EXPECT_EQ(values->getType("a"), Properties::Type::Number);
    EXPECT_EQ(values->getVec3("b"), (Vec3 { 1, 2, 3 }));
    EXPECT_EQ(values->getType("c"), Properties::Type::Text);
    EXPECT_TRUE(values->getBool("d"));
    EXPECT_EQ(values->getString("e", "x"), "");
    EXPECT_EQ(values->getString("f", "x"), "x");

    // A block left open, a stray brace, a heading of three words, one brace too many, a block
    // without a name, and a heading without a block. Each gives null, not the part read up to
    // there.
    for (const char* malformed : { "a\n{\n", "}", "a b c", "a {\n}\n}", "{\n}", "a\nb = 1\n" })
        EXPECT_FALSE(Properties::read(malformed)) << malformed;
}

class MaterialTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        // The shaders lie in the same folder as the material, which names them without a path.
        TemporaryFolder::write(folder.writable() + "a.vert", vertexShader);
        TemporaryFolder::write(folder.writable() + "a.frag", fragmentShader);
        TemporaryFolder::write(folder.writable() + "a.material", materialFile);
        sprite = Sprite::createWithSpriteFrame(SpriteFrame::create(quarters(40, 40), { 0, 20, 40, 20 })); // blue and yellow
        sprite->setPosition(200, 300);
        scene->addChild(sprite);
    }
    void TearDown() override
    {
        // Let go before the stage is taken down. As a member it would otherwise hold its texture
        // until the fixture is destroyed, after Stage::TearDown().
        sprite = nullptr;
        Stage::TearDown();
    }

    TemporaryFolder folder;
    RefPtr<Sprite> sprite;
};

TEST_F(MaterialTest, drawsWhileItIsEnabled)
{
    const BlendFunc before = sprite->getBlendFunc();
    // This only loads the material. The sprite looks as before until it is enabled.
    sprite->setCustomMaterial(folder.writable() + "a.material");
    ASSERT_TRUE(sprite->getCustomMaterial());
    CustomMaterial& material = *sprite->getCustomMaterial();
    draw();
    // The sprite covers x 180 to 220, so 215 lies in the frame's right half, which is yellow.
    EXPECT_EQ(pixel(215, 300), yellow);

    sprite->setMaterialEnable(true);
    draw();
    EXPECT_EQ(pixel(215, 300), green); // u_glow alone
    EXPECT_NE(sprite->getBlendFunc(), before);
    // The source factor comes from the technique's block, and the unknown name in the pass leaves
    // the destination at 1.
    EXPECT_EQ(sprite->getBlendFunc(), (BlendFunc { 0x302, 1 }));

    material.setParamFloat("u_share", 0);
    draw();
    // A quarter into the frame is (10, 25) in the texture, which is blue. A quarter into the whole
    // texture would be (10, 10), which is red.
    EXPECT_EQ(pixel(215, 300), blue); // a quarter into the sprite's own frame
    ASSERT_EQ(material.getParamsFloat().size(), 1u);
    // The list gives the value set last, not the 1 from the file.
    EXPECT_EQ(material.getParamsFloat()[0].value, 0);
    EXPECT_TRUE(material.getParamsVec3().empty()); // not for the editor

    sprite->setMaterialEnable(false);
    draw();
    EXPECT_EQ(pixel(215, 300), yellow);
}

TEST_F(MaterialTest, aFaultyOneLeavesTheSpriteAsItWas)
{
    sprite->setCustomMaterial(folder.writable() + "a.material");
    CustomMaterial* held = sprite->getCustomMaterial();
    // A block that never closes cannot be read, and the sprite then keeps the material it has. A
    // file that does not exist takes the material away instead.
    TemporaryFolder::write(folder.writable() + "b.material", "material {");
    sprite->setCustomMaterial(folder.writable() + "b.material");
    EXPECT_EQ(sprite->getCustomMaterial(), held);
    sprite->setCustomMaterial(folder.writable() + "missing.material");
    EXPECT_FALSE(sprite->getCustomMaterial());

    // Readable as a material but not compilable as a shader. Even when enabled, the sprite is
    // drawn as if it had no material.
    TemporaryFolder::write(folder.writable() + "c.frag", "void main() { no shader }");
    std::string text = materialFile;
    text.replace(text.find("a.frag"), 6, "c.frag");
    TemporaryFolder::write(folder.writable() + "c.material", text);
    sprite->setCustomMaterial(folder.writable() + "c.material");
    sprite->setMaterialEnable(true);
    draw();
    EXPECT_EQ(pixel(215, 300), yellow);
}
