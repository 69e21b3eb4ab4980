namespace Engine;

/// <summary>Built-in assets by path without extension; each is read once and shared.</summary>
public sealed class Assets
{
    internal Assets(AppHost host) { }

    /// <summary>The asset at the path, or null. The type picks the reader when several files share the path.</summary>
    public T? Load<T>(string path)
        where T : EngineObject => throw null!;

    /// <summary>All assets of the type directly below the folder, by name.</summary>
    public IReadOnlyList<T> LoadAll<T>(string folder)
        where T : EngineObject => throw null!;

    /// <summary>Teaches the engine a file format; several readers may share an extension with different types.</summary>
    internal void Register<T>(string extension, AssetReader<T> reader)
        where T : EngineObject => throw null!;
}

/// <summary>Turns a file into an asset. Inner names, as in "cake.glb#Candle", reach the reader as the part.</summary>
internal delegate T? AssetReader<out T>(Stream file, string path, string? part)
    where T : EngineObject;
