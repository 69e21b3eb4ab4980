using System.Text;

namespace Engine;

/// <summary>The whole GLSL text of one variant of a shader: the engine's part, the declared properties, the file.</summary>
internal sealed class ShaderSource(Shader shader, int pass, uint keywords, MeshKind kind)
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
        if (kind.HasFlag(MeshKind.Skinned))
            Define("SKINNED");
        if (kind.HasFlag(MeshKind.Shaped))
            Define("SHAPED");
        for (var i = 0; i < shader.File.Keywords.Count; i++)
            if ((keywords & 1u << i) != 0)
                Define(shader.File.Keywords[i]);
        source.Append(Common);
        foreach (var input in shader.Inputs)
            Declare(source, input);
        return source.Append("#line 1\n").Append(text).ToString();

        void Define(string name) => source.Append($"#define {name}\n");
    }

    private static void Declare(StringBuilder source, in ShaderProperty property)
    {
        var type = property.Kind switch
        {
            ShaderPropertyKind.Float => "float",
            ShaderPropertyKind.Texture => "sampler2D",
            _ => "vec4",
        };
        source.Append($"uniform {type} {property.Name};\n");
        if (property.Kind != ShaderPropertyKind.Texture)
            return;
        // Width and height, then whether its colours are multiplied by their alpha.
        source.Append($"uniform vec4 {property.Name}_Info;\n");
        source.Append("#ifdef FRAGMENT\n");
        source.Append($"vec4 Sample{property.Name}(vec2 at) {{ return Straight(texture({property.Name}, at), {property.Name}_Info.z); }}\n");
        source.Append("#endif\n");
    }
}
