/*
 * Loads GLSL source text by shader name from resources embedded in the engine's own assembly,
 * reopening the resource on each read.
 */
namespace Engine;

/// <summary>The few shaders that are built into the engine.</summary>
internal static class EmbeddedShaders
{
    public static readonly string[] Names = ["Unlit", "Toon", "Sprite", "Line", "Particle", "Sky", "Copy", "Layer"];

    public static string Read(string name)
    {
        var path = $"Engine.Rendering.Shaders.{name}.glsl";
        // The lookup is case-sensitive and gives null for an unknown name, on which the
        // StreamReader constructor throws.
        using var stream = typeof(EmbeddedShaders).Assembly.GetManifestResourceStream(path)!;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }
}
