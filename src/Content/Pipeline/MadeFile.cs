namespace Tesmira.Content;

/// <summary>A finished file: which generator made it, where it lies, and by which name code loads it.</summary>
internal sealed record MadeFile(string Generator, string File, string? Bundle, string Path)
{
    private static readonly string[] InnerKinds =
    [
        ".prefab",
        ".asset",
        ".mat",
        ".tga",
        ".controller",
        ".anim",
        ".atlas",
        ".model",
        ".effect",
        ".timeline",
        ".playable",
    ];

    /// <summary>The name in messages to its author: the file below "content" from which it was made, if there is one.</summary>
    public string Source => Generator.StartsWith("content/") ? Generator : Path;

    /// <summary>
    /// The name in the bundle list, by which code loads the file. Of two extensions the last one is left out: "Cap.prefab.xml" is
    /// "Cap.prefab". Null for a file that only others of its bundle use ("Cap.prefab.glb").
    /// </summary>
    public string? AssetName
    {
        get
        {
            var name = System.IO.Path.ChangeExtension(Path, null);
            if (!InnerKinds.Contains(System.IO.Path.GetExtension(name)))
                return Path;
            return Path.EndsWith(".glb") ? null : name;
        }
    }
}
