using System.Text;

namespace Engine;

/// <summary>The whole GLSL text of one variant of a shader: the engine's part, the declared properties, the file.</summary>
internal sealed class ShaderSource(Shader shader, int pass, ShaderVariant variant)
{
    private static readonly string Common = EmbeddedShaders.Read("Common");
    private static readonly string PlainVertex = EmbeddedShaders.Read("Vertex");

    public string Vertex => Join("VERTEX", shader.File.Vertex ?? PlainVertex);
    public string Fragment => Join("FRAGMENT", shader.File.Fragment);

    /// <summary>For messages.</summary>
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
        for (var i = 0; i < shader.File.Keywords.Count; i++)
            if ((variant.Keywords & 1u << i) != 0)
                Define(shader.File.Keywords[i]);
        source.Append(Common);
        var drawn = variant.Drawn;
        foreach (var input in shader.Inputs)
        {
            source.Append($"uniform {TypeOf(input.Kind)} {input.Name};\n");
            if (input.Kind != ShaderPropertyKind.Texture)
                continue;
            if (stage == "FRAGMENT")
                AddReaders(source, input.Name, multiplied: (drawn & 1) != 0 || shader.File.SoftTextures.Contains(input.Name));
            drawn >>= 1;
        }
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

    /// <summary>Textures that were drawn hold colours multiplied by their alpha, picture files do not. A shader gets what it asks for.</summary>
    private static void AddReaders(StringBuilder source, string name, bool multiplied)
    {
        var (straight, times) = multiplied ? ("Divided", "") : ("", "Multiplied");
        source.Append($"vec4 Sample{name}(vec2 at) {{ return {straight}(texture({name}, at)); }}\n");
        source.Append($"vec4 SampleMultiplied{name}(vec2 at) {{ return {times}(texture({name}, at)); }}\n");
    }
}
