// A folder outside/NAME/ becomes NAME.zip. A drawing "PICTURE.svg" in it is laid over the package's picture of that name.
#include "content/tool/archives.h"

#include "content/tool/builders.h"
#include "content/tool/pictures/catalogue.h"
#include "content/tool/style.h"

#include <algorithm>
#include <zip.h>

namespace content {

// The bytes depend on the members alone: the map gives them in order of name, and each gets the
// same fixed time instead of the time of the build.
void writeArchive(const Path& file, const std::map<std::string, std::string>& membersByName)
{
    constexpr time_t someFixedTime = 1'700'000'000;
    zip_t* archive = zip_open(file.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!archive)
        throw std::runtime_error("cannot write " + file.string());
    bool good = true;
    for (const auto& [name, bytes] : membersByName) {
        // The final 0 leaves the buffer with the caller. libzip reads it as late as zip_close, so
        // the map must stay alive and unchanged until then.
        zip_source_t* source = zip_source_buffer(archive, bytes.data(), bytes.size(), 0);
        const zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        good &= index >= 0 && zip_file_set_mtime(archive, index, someFixedTime, 0) == 0;
    }
    // A successful zip_close frees the archive, while a failed one leaves it open. The discard
    // therefore runs after a failed member or a failed close, but not after a good one.
    if (!good || zip_close(archive) != 0) {
        zip_discard(archive);
        throw std::runtime_error("cannot write " + file.string());
    }
}

static Drawing pictureUnder(const Path& file, const std::vector<Drawing>& drawings)
{
    // The stem drops just the last extension: "board.png.svg" looks for the frame "board.png", and
    // the archive's member gets that name too.
    const auto found = std::ranges::find(drawings, file.stem().string(), &Drawing::frame);
    if (found == drawings.end())
        throw ContentError(file, 0, "the package has no picture " + file.stem().string());
    return *found;
}

static Picture laidOver(const Drawing& under, const Path& file, const std::string& style)
{
    Picture picture = under.draw(style);
    const Picture over = Drawing { .file = file, .source = readFile(file) }.draw(style);
    // Nothing is scaled or moved, so the sizes have to be equal for the drawing to cover its
    // picture.
    if (over.width != picture.width || over.height != picture.height)
        throw ContentError(file, 0, "must be " + std::to_string(picture.width) + " x " + std::to_string(picture.height));
    picture.blend(over, 0, 0);
    return picture;
}

std::vector<Job> archives(const Content& content)
{
    const std::string style = styleSheet(content);
    const std::vector<Drawing> drawings = allDrawings(content);
    std::vector<Job> jobs;
    for (const Path& folder : content.folders("outside")) {
        const std::vector<Path> files = content.files(folder);
        std::map<Path, Drawing> under;
        std::string recipe;
        // The package's picture isn't among the job's sources, so it goes into the recipe;
        // otherwise a change to it would leave the archive as it was. A missing picture throws
        // here, before any job of this builder runs.
        for (const Path& file : content.files(folder, ".svg"))
            recipe += recipeOf({ under[file] = pictureUnder(file, drawings), { .source = readFile(file) } }, style);

        const std::string name = folder.filename().string() + ".zip";
        // Captured by copy, because the job runs after this function has returned.
        const auto run = [=](Package& package) {
            std::map<std::string, std::string> members;
            for (const Path& file : files) {
                if (!under.contains(file))
                    members[file.filename()] = readFile(file);
                else
                    members[file.stem()] = laidOver(under.at(file), file, style).png();
            }
            writeArchive(package.place(name), members);
        };
        jobs.push_back({ "archive " + name, files, run, recipe });
    }
    return jobs;
}

}
