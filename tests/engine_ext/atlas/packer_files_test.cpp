/*
 * Checks the packer's two helpers around its files: the listing of a folder's pictures and the
 * delayed removal of textures. The listing runs on a temporary folder. The removal runs on the
 * director's texture cache, where a request takes effect only once the stage has moved time on.
 */
#include "src/engine_ext/atlas/packer/packer_files.h"

#include "platform/engine/texture/texture_cache.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

namespace pkr {
namespace {

using PackerFiles = Stage;

TEST_F(PackerFiles, onlyThePicturesDirectlyInAFolderAreListed)
{
    const TemporaryFolder folder;
    const std::string top = folder.packaged() + "pictures";
    // The ending must match in lower case, and .jpeg is not taken. The last name makes a folder
    // called inner.png, so neither a folder that looks like a picture nor its content may be
    // listed.
    for (const char* name : { "a.png", "b.c.webp", "d.jpg", "e.PNG", "f.jpeg", "notes", "inner.png/g.png" })
        TemporaryFolder::write(top + '/' + name, "x");
    EXPECT_THAT(getImagesFromDir(top), testing::UnorderedElementsAre(top + "/a.png", top + "/b.c.webp", top + "/d.jpg"));
    EXPECT_THAT(getImagesFromDir(top + "/missing"), testing::IsEmpty());
}

TEST_F(PackerFiles, unusedTexturesGoAMomentLaterAndNoRequestReplacesAnother)
{
    vestra::TextureCache& cache = *director->getTextureCache();
    draw();
    for (const char* key : { "first", "second", "held", "other" })
        cache.addImage(picture, key);
    const auto remaining = [&] {
        std::vector<std::string> keys { "first", "second", "held", "other" };
        std::erase_if(keys, [&](const std::string& key) { return !cache.getTexture(key); });
        return keys;
    };
    // This reference makes the texture a used one, so it outlasts both a request by name and one
    // for everything.
    const vestra::RefPtr<vestra::Texture2D> held = cache.getTexture("held");

    removeUnusedTexturesDely({ "first", "held", "unknown" });
    removeUnusedTexturesDely({ "second" });
    // Nothing has gone yet, so a texture can still be taken up again before the delay is over.
    EXPECT_EQ(remaining().size(), 4U);
    advance(0.2F);
    // "first" comes from the earlier request and "second" from the later one, so both were carried
    // out. "other" is unused too but was not named, and the unknown key does no harm.
    EXPECT_THAT(remaining(), testing::ElementsAre("held", "other"));
    removeUnusedTexturesDely();
    advance(0.2F);
    EXPECT_THAT(remaining(), testing::ElementsAre("held"));
    // The cache belongs to the director, so the last texture is taken out by hand.
    cache.removeTexture("held");
}

}
}
