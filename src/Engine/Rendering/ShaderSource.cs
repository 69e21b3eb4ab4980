/*
 * Builds the GLSL text for one pass and variant, anew at each read of Vertex or Fragment. Both go
 * through Join, which writes the version, the defines, the common code, the declared properties
 * and finally the stage's own text. This order counts: GLSL wants the version first, and defines
 * and functions ahead of their use.
 */
using System.Globalization;
using System.Text;

namespace Engine;

/// <summary>The whole GLSL text of one variant of a shader: the engine's part, the declared properties, the file.</summary>
internal sealed class ShaderSource(Shader shader, int pass, ShaderVariant variant)
{
    private static readonly string Common = EmbeddedShaders.Read("Common");
    private static readonly string PlainVertex = EmbeddedShaders.Read("Vertex");

    public string Vertex => Join("VERTEX", shader.File.Vertex ?? PlainVertex);
    public string Fragment => Join("FRAGMENT", shader.File.Fragment);

    /// <summary>Names the shader and its pass in messages.</summary>
    public override string ToString() => $"{shader.Name}, pass {shader.File.Passes[pass].Name}";

    private string Join(string stage, string text)
    {
        var source = new StringBuilder("#version 330 core\n");
        Define(stage);
        Define("PASS_" + shader.File.Passes[pass].Name.ToUpperInvariant());
        if (variant.Kind.HasFlag(MeshKind.Skinned))
            Define("SKINNED");
        if (variant.Kind.HasFlag(MeshKind.Shaped))
            Define("SHAPED");
        if (variant.Kind.HasFlag(MeshKind.Instanced))
            Define("INSTANCED");
        // Bit i stands for the keyword at position i: a value of 5 defines the first and the
        // third.
        for (var i = 0; i < shader.File.Keywords.Count; i++)
            if ((variant.Keywords & 1u << i) != 0)
                Define(shader.File.Keywords[i]);
        source.Append(Common);
        // The bit counts all inputs, not just textures, so a texture at index 3 has bit 8 even
        // after three floats.
        for (var i = 0; i < shader.Inputs.Length; i++)
        {
            var input = shader.Inputs[i];
            source.Append($"uniform {TypeOf(input.Kind)} {input.Name};\n");
            if (input.Kind == ShaderPropertyKind.Texture)
                AddSampleFunctions(source, input, 1ul << i);
        }
        // Restarts line numbers, so that compiler messages count lines within the stage's own
        // text.
        return source.Append("#line 1\n").Append(text).ToString();

        void Define(string name) => source.Append($"#define {name}\n");
    }

    private static string TypeOf(ShaderPropertyKind kind) =>
        kind switch
        {
            ShaderPropertyKind.Float => "float",
            ShaderPropertyKind.Texture => "sampler2D",
            _ => "vec4",
        };

    /// <summary>Adds functions that read straight or premultiplied colours. Render targets hold premultiplied ones, files straight ones.</summary>
    private void AddSampleFunctions(StringBuilder source, ShaderProperty texture, ulong bit)
    {
        var name = texture.Name;
        var fallback = texture.Default;
        var isPremultiplied = (variant.Textures.RenderTargets & bit) != 0 || shader.File.PremultipliedTextures.Contains(name);
        var (divide, multiply) = isPremultiplied ? ("Divided", "") : ("", "Multiplied");
        // A missing texture becomes a constant, so the compiler can drop the sampler and
        // ShaderProgram then gives it no unit. The invariant culture matters: a decimal comma
        // would split 0.5 into two arguments.
        var sample =
            (variant.Textures.Missing & bit) == 0
                ? $"texture({name}, at)"
                : string.Create(CultureInfo.InvariantCulture, $"vec4({fallback.X}, {fallback.Y}, {fallback.Z}, {fallback.W})");
        source.Append($"vec4 Sample{name}(vec2 at) {{ return {divide}({sample}); }}\n");
        source.Append($"vec4 SampleMultiplied{name}(vec2 at) {{ return {multiply}({sample}); }}\n");
    }
}
