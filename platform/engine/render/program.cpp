/*
 * Compiles shader sources into linked programs, records where their uniforms live, and uploads
 * values to them. Program::create() puts the defines, the common declarations and the prologue
 * before each source, fixes the attribute locations, links, and reads back the active uniforms.
 * ProgramCache makes the built-in programs on demand and holds them by name. ProgramState keeps
 * values by uniform location and sends them in apply(), which first puts the program in use
 * because OpenGL sets uniforms on the current program only. Compiling, linking and applying all
 * need a current OpenGL context.
 */
#include "platform/engine/render/program.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/render/gl.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/director.h"

#include <GLES2/gl2.h>
#include <vector>

namespace vestra {

// The position is multiplied by the projection alone, so these vertices must already be in world
// space. The uniforms used here are not declared in the text, since the declarations go before it
// at compile time.
const char* const Program::texturedVertex = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
varying vec4 v_fragmentColor;
varying vec2 v_texCoord;
void main()
{
    gl_Position = u_projection * a_position;
    v_fragmentColor = a_color;
    v_texCoord = a_texCoord;
}
)";

const char* const Program::texturedModelViewVertex = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
varying vec4 v_fragmentColor;
varying vec2 v_texCoord;
void main()
{
    gl_Position = u_modelViewProjection * a_position;
    v_fragmentColor = a_color;
    v_texCoord = a_texCoord;
}
)";

const char* const Program::texturedFragment = R"(
varying vec4 v_fragmentColor;
varying vec2 v_texCoord;
void main()
{
    gl_FragColor = v_fragmentColor * texture2D(u_texture0, v_texCoord);
}
)";

const char* const Program::coloredFragment = R"(
varying vec4 v_fragmentColor;
void main()
{
    gl_FragColor = v_fragmentColor;
}
)";

namespace {

// Goes before both the vertex and the fragment source. The matrices say highp outright because a
// uniform used in both stages must have the same precision in each, while the default precision
// here may be mediump.
const char* const declarations = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform highp mat4 u_projection;
uniform highp mat4 u_modelView;
uniform highp mat4 u_modelViewProjection;
uniform sampler2D u_texture0;
uniform sampler2D u_texture1;
uniform sampler2D u_texture2;
uniform sampler2D u_texture3;
)";

// Shared by the whole process and read at each compile, so a change reaches only programs created
// afterwards.
std::string prologue;

// Turns "A;;B" into "#define A 1" and "#define B 1", each on its own line. Empty names between,
// before or after semicolons give nothing.
std::string definesOf(const std::string& names)
{
    std::string text;
    for (size_t start = 0; start < names.size();) {
        // Without a further semicolon find() gives npos, which min() turns into the end of the
        // text. The next start then lies past the end and the loop stops.
        const size_t end = std::min(names.find(';', start), names.size());
        if (end > start)
            text += "#define " + names.substr(start, end - start) + " 1\n";
        start = end + 1;
    }
    return text;
}

// Returns 0 on failure, after logging the reason. The defines come first, so the prologue and the
// source can test them with #ifdef.
GLuint compile(GLenum kind, const std::string& defines, const std::string& source)
{
    const GLuint shader = glCreateShader(kind);
    const char* parts[] = { defines.c_str(), declarations, prologue.c_str(), source.c_str() };
    glShaderSource(shader, 4, parts, nullptr);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done)
        return shader;
    // This text is what gets logged when OpenGL writes nothing into the buffer.
    char words[1000] = "no OpenGL";
    glGetShaderInfoLog(shader, sizeof words, nullptr, words);
    os::log(os::LogError, "program", std::string("a shader does not compile: ") + words);
    glDeleteShader(shader);
    return 0;
}

}

// --- Program ----------------------------------------------------------------------------------------------------------

Program* Program::create(const std::string& vertexSource, const std::string& fragmentSource, const std::string& defines)
{
    const std::string defineLines = definesOf(defines);
    const GLuint vertex = compile(GL_VERTEX_SHADER, defineLines, vertexSource);
    // Skipped when the vertex shader failed, so one faulty pair logs one error.
    const GLuint fragment = vertex ? compile(GL_FRAGMENT_SHADER, defineLines, fragmentSource) : 0;
    auto program = makeRef<Program>();
    if (vertex && fragment) {
        program->handle = glCreateProgram();
        glAttachShader(program->handle, vertex);
        glAttachShader(program->handle, fragment);
    }
    // Attached shaders are only marked for deletion and live on until the program goes. OpenGL
    // ignores the name 0, so this also cleans up when only one of the two compiled.
    glDeleteShader(vertex); // the program keeps them
    glDeleteShader(fragment);
    if (!program->handle)
        return nullptr;

    // Locations take effect at linking, so these calls must come before link(). The renderer's
    // batch feeds its vertices to exactly these three locations.
    program->bindAttribute("a_position", 0);
    program->bindAttribute("a_color", 1);
    program->bindAttribute("a_texCoord", 2);
    if (!program->link())
        return nullptr;
    // The local reference ends with this function. The extra retain carries the program past that,
    // and the autorelease gives it back later, so a caller who wants to keep the program must
    // retain it.
    program->retain();
    program->autorelease();
    return program;
}

Program* Program::createFromFiles(const std::string& vertexPath, const std::string& fragmentPath, const std::string& defines)
{
    // An empty file counts as a missing one. When both are empty, the log names the vertex file.
    const std::string vertex = FileUtils::getInstance()->getStringFromFile(vertexPath);
    const std::string fragment = FileUtils::getInstance()->getStringFromFile(fragmentPath);
    if (vertex.empty() || fragment.empty()) {
        os::log(os::LogError, "program", "no shader in " + (vertex.empty() ? vertexPath : fragmentPath));
        return nullptr;
    }
    return create(vertex, fragment, defines);
}

void Program::setPrologue(const std::string& text) { prologue = text + "\n"; }

Program::~Program()
{
    // The handle stays 0 when a shader did not compile.
    if (handle)
        gl::deleteProgram(handle);
}

void Program::bindAttribute(const std::string& name, int location) { glBindAttribLocation(handle, location, name.c_str()); }

// Can be called again after bindAttribute(). A successful link may move uniforms and resets their
// values, so the locations are read anew each time; after a failed one the old table stays.
bool Program::link()
{
    glLinkProgram(handle);
    GLint done = 0;
    glGetProgramiv(handle, GL_LINK_STATUS, &done);
    if (!done) {
        char words[1000] = "";
        glGetProgramInfoLog(handle, sizeof words, nullptr, words);
        os::log(os::LogError, "program", std::string("a program does not link: ") + words);
        return false;
    }
    refreshUniforms();
    return true;
}

// Fills the name table from the uniforms that the linker kept. One that is declared but not used
// has no entry, and its location reads as -1.
void Program::refreshUniforms()
{
    uniforms.clear();
    GLint count = 0;
    glGetProgramiv(handle, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; ++i) {
        char name[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(handle, i, sizeof name, nullptr, &size, &type, name);
        std::string plain = name;
        // OpenGL reports an array under the name of its first element. Such a uniform is stored
        // without the suffix, so "u_lights[0]" is found as "u_lights".
        if (plain.ends_with("[0]"))
            plain.resize(plain.size() - 3);
        uniforms[plain] = glGetUniformLocation(handle, name);
    }
    projection = getUniformLocation("u_projection");
    modelView = getUniformLocation("u_modelView");
    modelViewProjection = getUniformLocation("u_modelViewProjection");

    // Sampler values stay with the program, so they are set once per link: u_texture2 reads unit
    // 2, for example. This leaves the program in use.
    use();
    for (int unit = 0; unit < 4; ++unit)
        setInt(getUniformLocation("u_texture" + std::to_string(unit)), unit);
}

void Program::use() { gl::useProgram(handle); }

void Program::setBuiltInUniforms(const Mat4& matrix)
{
    const Mat4& seen = Director::getInstance()->getRenderer()->getProjection();
    setMat4(projection, seen);
    setMat4(modelView, matrix);
    // The product is worked out only for programs that use it.
    if (modelViewProjection >= 0)
        setMat4(modelViewProjection, seen * matrix);
}

int Program::getUniformLocation(const std::string& name) const
{
    auto found = uniforms.find(name);
    return found == uniforms.end() ? -1 : found->second;
}

// OpenGL ignores the location -1.
void Program::setInt(int location, int value) { glUniform1i(location, value); }
void Program::setFloat(int location, float value) { glUniform1f(location, value); }
void Program::setVec2(int location, float x, float y) { glUniform2f(location, x, y); }
void Program::setVec3(int location, float x, float y, float z) { glUniform3f(location, x, y, z); }
void Program::setVec4(int location, float x, float y, float z, float w) { glUniform4f(location, x, y, z, w); }
// The array is handed over column by column, as OpenGL expects without transposing.
void Program::setMat4(int location, const Mat4& value)
{
    if (location >= 0)
        glUniformMatrix4fv(location, 1, GL_FALSE, value.m.data());
}

// --- ProgramCache -----------------------------------------------------------------------------------------------------

ProgramCache* ProgramCache::getInstance()
{
    // Never deleted, so no program is destroyed by static destructors at exit.
    static auto* cache = new ProgramCache;
    return cache;
}

// A built-in program that fails to compile is not remembered, so the next call tries again. Names
// added with addProgram() are found first, even those of built-in programs.
Program* ProgramCache::getProgram(const std::string& name)
{
    auto found = programs.find(name);
    if (found != programs.end())
        return found->second;

    Program* made = nullptr;
    if (name == Program::textured)
        made = Program::create(Program::texturedVertex, Program::texturedFragment);
    else if (name == Program::texturedModelView)
        made = Program::create(Program::texturedModelViewVertex, Program::texturedFragment);
    else if (name == Program::colored)
        made = Program::create(Program::texturedModelViewVertex, Program::coloredFragment);
    if (made)
        programs[name] = made;
    return made;
}

void ProgramCache::addProgram(Program* program, const std::string& name) { programs[name] = program; }

// --- ProgramState -----------------------------------------------------------------------------------------------------

ProgramState* ProgramState::create(Program* program)
{
    if (!program)
        return nullptr;
    auto* state = new ProgramState;
    state->program = program;
    state->autorelease();
    return state;
}

// The values belong to everyone who draws with this program: setting a uniform here changes it for
// all of them. Sharing one state also lets the renderer join their commands, because it compares
// states by address.
ProgramState* ProgramState::shared(Program* program)
{
    // Holds the program with its state, so an address is never used twice.
    static auto& states = *new std::unordered_map<Program*, RefPtr<ProgramState>>;
    if (!program)
        return nullptr;
    // A first request inserts an empty entry, which the reference then fills in place.
    RefPtr<ProgramState>& state = states[program];
    if (!state)
        state = create(program);
    return state;
}

ProgramState* ProgramState::shared(const std::string& builtInName, Texture2D*)
{
    return shared(ProgramCache::getInstance()->getProgram(builtInName));
}

// The new value replaces the old one whatever its type was.
void ProgramState::set(const std::string& name, Uniform value)
{
    const int location = program->getUniformLocation(name);
    if (location >= 0)
        uniforms[location] = std::move(value);
}

void ProgramState::setUniformTexture(const std::string& name, Texture2D* texture)
{
    const int location = program->getUniformLocation(name);
    if (location < 0)
        return;
    // A uniform that already holds a texture keeps its unit. The first name gets unit 1 and the
    // second unit 2; giving the first another texture leaves it at 1, so repeated changes do not
    // use up units.
    auto known = uniforms.find(location);
    Sampler* sampler = known == uniforms.end() ? nullptr : std::get_if<Sampler>(&known->second);
    if (sampler)
        sampler->texture = texture;
    else
        uniforms[location] = Sampler { texture, ++samplers };
}

// Stores which matrix is wanted, not its numbers, so each apply() takes the current projection and
// model view.
void ProgramState::setParameterAutoBinding(const std::string& name, const std::string& value)
{
    if (value == "projection")
        set(name, Matrix::Projection);
    else if (value == "modelView")
        set(name, Matrix::ModelView);
    else if (value == "modelViewProjection")
        set(name, Matrix::ModelViewProjection);
}

void ProgramState::apply(const Mat4& modelView)
{
    // The built-in uniforms are set before the state's own, so a value stored under a built-in
    // name wins.
    program->use();
    program->setBuiltInUniforms(modelView);

    // std::visit picks the overload for the type that each stored value holds.
    struct Setter {
        Program& program;
        const Mat4& modelView;
        int location;

        void operator()(int value) const { program.setInt(location, value); }
        void operator()(float value) const { program.setFloat(location, value); }
        void operator()(const Vec2& value) const { program.setVec2(location, value.x, value.y); }
        void operator()(const Vec3& value) const { program.setVec3(location, value.x, value.y, value.z); }
        void operator()(const Vec4& value) const { program.setVec4(location, value.x, value.y, value.z, value.w); }
        void operator()(const Mat4& value) const { program.setMat4(location, value); }
        void operator()(Matrix matrix) const
        {
            const Mat4& projection = Director::getInstance()->getRenderer()->getProjection();
            program.setMat4(location,
                matrix == Matrix::Projection      ? projection
                    : matrix == Matrix::ModelView ? modelView
                                                  : projection * modelView);
        }
        void operator()(const Sampler& sampler) const
        {
            // A sampler without a texture binds 0, which clears what an earlier command left on
            // that unit.
            gl::bindTexture(sampler.texture ? sampler.texture->getName() : 0, sampler.unit);
            program.setInt(location, sampler.unit);
        }
    };
    for (const auto& [location, value] : uniforms)
        std::visit(Setter { *program, modelView, location }, value);
}

}
