using System.Xml.Linq;

namespace Engine;

/// <summary>The authored members of one class, found once; reader, copier and check all work through it.</summary>
internal sealed class AuthoredType
{
    public static AuthoredType Of(Type type) => throw null!;

    /// <summary>Sets plain values at once and notes references, which <see cref="References"/> resolves.</summary>
    public void Read(object target, XElement element, References references) => throw null!;

    /// <summary>Copies the members; engine objects found in the map are replaced by their copies.</summary>
    public void Copy(object from, object to, IReadOnlyDictionary<EngineObject, EngineObject> copies) => throw null!;

    /// <summary>References that wait until the whole tree has been read.</summary>
    public sealed class References
    {
        public void Add(object target, string member, string path, int line) => throw null!;

        public void Resolve(SceneObject root, Assets assets, ICollection<TemplateFault> faults) => throw null!;
    }
}
