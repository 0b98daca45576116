// Shader programs, and programs with values for their uniforms.
//
// Attributes in every program: a_position 0, a_color 1, a_texCoord 2. Every source is preceded by declarations of
// u_projection, u_modelView, u_modelViewProjection and of the samplers u_texture0 to u_texture3.
#pragma once

#include "platform/engine/object/matrix.h"
#include "platform/engine/texture/texture.h"

#include <map>
#include <string>
#include <unordered_map>
#include <variant>

namespace vestra {

class Program : public Ref {
public:
    // Built-in programs, by their names in the ProgramCache.
    static inline const std::string textured = "textured"; // texture times colour; vertices in world space
    static inline const std::string texturedModelView = "texturedModelView"; // the same with a model view
    static inline const std::string colored = "colored"; // without texture; with a model view

    // Their sources. The vertex shaders hand on v_fragmentColor (vec4) and v_texCoord (vec2).
    static const char* const texturedVertex;
    static const char* const texturedModelViewVertex;
    static const char* const texturedFragment;
    static const char* const coloredFragment;

    // Null, with the compiler's words in the log, when a shader is faulty. Defines are names separated by semicolons.
    static Program* create(const std::string& vertexSource, const std::string& fragmentSource, const std::string& defines = {});
    static Program* createFromFiles(
        const std::string& vertexPath, const std::string& fragmentPath, const std::string& defines = {});
    static void setPrologue(const std::string& text); // further text before every source
    ~Program() override;

    void bindAttribute(const std::string& name, int location); // takes effect at the next link()
    bool link();
    void refreshUniforms();

    void use();
    void setBuiltInUniforms(const Mat4& modelView = {});
    uint32_t getHandle() const { return handle; }
    int getUniformLocation(const std::string& name) const; // -1 when the program has none of the name
    bool hasUniform(const std::string& name) const { return getUniformLocation(name) >= 0; }

    // The program must be in use.
    void setInt(int location, int value);
    void setFloat(int location, float value);
    void setVec2(int location, float x, float y);
    void setVec3(int location, float x, float y, float z);
    void setVec4(int location, float x, float y, float z, float w);
    void setMat4(int location, const Mat4& value);

private:
    uint32_t handle = 0;
    std::unordered_map<std::string, int> uniforms;
    int projection = -1, modelView = -1, modelViewProjection = -1;
};

// Programs by name, kept for the whole process. The built-in ones are made on first use.
class ProgramCache {
public:
    static ProgramCache* getInstance();
    Program* getProgram(const std::string& name); // null when unknown
    void addProgram(Program* program, const std::string& name);

private:
    std::unordered_map<std::string, RefPtr<Program>> programs;
};

// A program with values of its own. They are read when the renderer runs the command.
class ProgramState : public Ref {
public:
    static ProgramState* create(Program* program);
    static ProgramState* shared(Program* program); // one for each program
    static ProgramState* shared(const std::string& builtInName, Texture2D* texture = nullptr); // the texture is not looked at

    Program* getProgram() const { return program; }

    // A name that the program lacks is ignored. Textures take units 1 and up; unit 0 holds the command's texture.
    void setUniformInt(const std::string& name, int value) { set(name, value); }
    void setUniformFloat(const std::string& name, float value) { set(name, value); }
    void setUniformVec2(const std::string& name, const Vec2& value) { set(name, value); }
    void setUniformVec3(const std::string& name, const Vec3& value) { set(name, value); }
    void setUniformVec4(const std::string& name, const Vec4& value) { set(name, value); }
    void setUniformMat4(const std::string& name, const Mat4& value) { set(name, value); }
    void setUniformTexture(const std::string& name, Texture2D* texture);
    // "projection", "modelView" or "modelViewProjection", worked out at each apply(); other values are ignored.
    void setParameterAutoBinding(const std::string& name, const std::string& value);

    void apply(const Mat4& modelView = {}); // uses the program, sets built-in and own uniforms, binds the textures

private:
    enum class Matrix { Projection, ModelView, ModelViewProjection };
    struct Sampler {
        RefPtr<Texture2D> texture;
        int unit;
    };
    using Uniform = std::variant<int, float, Vec2, Vec3, Vec4, Mat4, Matrix, Sampler>;
    void set(const std::string& name, Uniform value);

    RefPtr<Program> program;
    std::map<int, Uniform> uniforms; // by location
    int samplers = 0;
};

}
