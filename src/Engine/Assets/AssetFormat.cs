namespace Engine;

/// <summary>How files of one kind become assets of a type.</summary>
internal sealed record AssetFormat(Type Type, Func<AssetFile, string?, EngineObject?> Read)
{
    /// <summary>Whether such a file can hold an asset of the type. For a derived class, that is certain only after reading.</summary>
    public bool Fits(Type requested) => Type.IsAssignableTo(requested) || requested.IsAssignableTo(Type);
}
