namespace Engine;

/// <summary>How files of an extension become assets of a type. For XML the root element counts too.</summary>
internal sealed record AssetFormat(string Extension, Type Type, Func<AssetFile, string?, EngineObject?> Read, string? RootElement = null)
{
    /// <summary>Whether the file may give an asset of the type; a class can only be told for sure after reading.</summary>
    public bool Fits(AssetFile file, Type wanted) =>
        (Type.IsAssignableTo(wanted) || wanted.IsAssignableTo(Type)) && (RootElement == null || file.Xml.Name.LocalName == RootElement);
}
