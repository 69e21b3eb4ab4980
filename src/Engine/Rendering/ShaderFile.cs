using System.Globalization;

namespace Engine;

/// <summary>
/// A shader's file. Lines that begin with "//!" declare what materials and engine must know; the rest is GLSL, with the
/// engine's own part before it.
/// </summary>
/// <remarks>
/// <code>
/// //! shader "Toon/Hair"
/// //! color _BaseHairColor 0.4 0.25 0.2 1        also: float, vector
/// //! texture _MainTex white soft                also: black, gray, clear, normal; soft ones have no dark edge where they end
/// //! keyword _MATCAP_ON
/// //! figure 3                                   the whole figure's height in metres: its small parts keep details as long as it does
/// //! sways                                      of its points, only those whose uv2.y has a fraction move with the clock
/// //! queue 2450                                 else 2000 for solid surfaces, 3000 for blended ones
/// //! pass Surface cull=back blend=off depth=on mark=off
/// //! vertex                                     what follows is the vertex shader; may be left out
/// //! fragment                                   what follows is the fragment shader
/// </code>
/// </remarks>
internal sealed class ShaderFile
{
    private const string Mark = "//!";
    private const int SolidQueue = 2000;
    public const int BlendedQueue = 3000;

    private readonly string _path;
    private readonly List<string> _shared = [];
    private readonly List<string> _vertex = [];
    private readonly List<string> _fragment = [];
    private List<string> _section;
    private int? _queue;

    private ShaderFile(string path)
    {
        _path = path;
        _section = _shared;
    }

    public string Name { get; private set; } = "";
    public List<ShaderProperty> Properties { get; } = [];

    /// <summary>Textures that are read with premultiplied alpha, so that filtering leaves no dark line at transparent edges.</summary>
    public HashSet<string> PremultipliedTextures { get; } = [];

    public List<string> Keywords { get; } = [];
    public List<ShaderPass> Passes { get; } = [];
    public float FigureHeight { get; private set; }

    /// <summary>Whether only those points of a mesh move with the clock whose uv2.y has a fraction.</summary>
    public bool Sways { get; private set; }

    /// <summary>Whether a surface may look different in each frame.</summary>
    public bool ReadsClock { get; private set; }

    public int Queue => _queue ?? (Passes[0].Blend == BlendMode.Off ? SolidQueue : BlendedQueue);

    /// <summary>The file's own vertex shader, or null to use the engine's.</summary>
    public string? Vertex => _vertex.Count == 0 ? null : Join(_vertex);

    public string Fragment => Join(_fragment);

    public static ShaderFile Read(string text, string path)
    {
        var file = new ShaderFile(path) { ReadsClock = text.Contains("_Clock", StringComparison.Ordinal) };
        var number = 0;
        foreach (var line in text.Split('\n'))
        {
            number++;
            if (!line.StartsWith(Mark, StringComparison.Ordinal))
            {
                file._section.Add(line);
                continue;
            }
            // An empty line takes its place, so that the following lines keep their numbers.
            file._section.Add("");
            foreach (var part in line.Split(Mark, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
                file.Declare(part, number);
        }
        if (file.Name.Length == 0 || file.Passes.Count == 0 || file._fragment.Count == 0)
            throw new InvalidDataException($"{path}: a shader needs a name, a pass and a fragment part.");
        return file;
    }

    private string Join(List<string> section) => string.Join('\n', [.. _shared, .. section]);

    private void Declare(string declaration, int line)
    {
        var words = declaration.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var rest = words.AsSpan(1);
        switch (words[0])
        {
            case "shader":
                Name = declaration["shader".Length..].Trim().Trim('"');
                break;
            case "float" or "vector" or "color" or "texture" when rest.Length > 0:
                Properties.Add(PropertyOf(words[0], rest, line));
                break;
            case "keyword" when rest.Length == 1:
                Keywords.Add(rest[0]);
                break;
            case "figure" when rest.Length == 1:
                FigureHeight = NumberOf(rest[0], line);
                break;
            case "sways":
                Sways = true;
                break;
            case "queue" when rest.Length == 1:
                _queue = (int)NumberOf(rest[0], line);
                break;
            case "pass" when rest.Length > 0:
                Passes.Add(PassOf(rest, line));
                break;
            case "vertex" or "fragment":
                _section = words[0] == "vertex" ? _vertex : _fragment;
                // Makes the compiler's messages name the lines of the file.
                _section.Add($"#line {line + 1}");
                break;
            default:
                throw Fault($"'{declaration}' is no declaration", line);
        }
    }

    private ShaderProperty PropertyOf(string kind, ReadOnlySpan<string> words, int line)
    {
        if (kind == "texture")
        {
            if (words.Length > 2 && words[2] == "soft")
                PremultipliedTextures.Add(words[0]);
            return new(words[0], ShaderPropertyKind.Texture, PlainTextures.ColorOf(words.Length > 1 ? words[1] : "white"));
        }
        Span<float> numbers = stackalloc float[4];
        for (var i = 1; i < words.Length; i++)
        {
            if (i > 4)
                throw Fault("a value has at most four numbers", line);
            numbers[i - 1] = NumberOf(words[i], line);
        }
        if (kind == "color" && words.Length < 5)
            numbers[3] = 1;
        return new(words[0], Enum.Parse<ShaderPropertyKind>(kind, ignoreCase: true), new Vector4(numbers));
    }

    private ShaderPass PassOf(ReadOnlySpan<string> words, int line)
    {
        var pass = new ShaderPass(words[0], CullMode.Back, BlendMode.Off, DepthMode.On, StencilMode.Off);
        var ownDepth = false;
        foreach (var word in words[1..])
        {
            var (key, value) = word.Split('=') is [var left, var right] ? (left, right) : throw Fault($"'{word}' is no setting", line);
            ownDepth |= key == "depth";
            pass = key switch
            {
                "cull" => pass with { Cull = ChoiceOf<CullMode>(value, line) },
                "blend" => pass with { Blend = ChoiceOf<BlendMode>(value, line) },
                "depth" => pass with { Depth = ChoiceOf<DepthMode>(value, line) },
                "mark" => pass with { Mark = ChoiceOf<StencilMode>(value, line) },
                _ => throw Fault($"a pass has no setting '{key}'", line),
            };
        }
        return ownDepth || pass.Blend == BlendMode.Off ? pass : pass with { Depth = DepthMode.Test };
    }

    private T ChoiceOf<T>(string text, int line)
        where T : struct, Enum =>
        Enum.TryParse<T>(text, ignoreCase: true, out var choice)
            ? choice
            : throw Fault($"'{text}' is none of {string.Join(", ", Enum.GetNames<T>()).ToLowerInvariant()}", line);

    private float NumberOf(string text, int line) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw Fault($"'{text}' is no number", line);

    private InvalidDataException Fault(string message, int line) => new($"{_path}, line {line}: {message}.");
}
