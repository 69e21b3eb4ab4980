namespace Engine;

/// <summary>How files of one kind become assets of a type.</summary>
internal sealed record AssetFormat(Type Type, Func<AssetFile, string?, EngineObject?> Read)
{
    /// <summary>Whether such a file may give an asset of the type; a derived class can only be told for sure after reading.</summary>
    public bool Fits(Type requested) => Type.IsAssignableTo(requested) || requested.IsAssignableTo(Type);
}
