using System.Xml;
using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Reads one file into authored members. References wait until everything has been read; then the members that the file
/// does not mention find their objects by name, and what is still missing is a fault.
/// </summary>
internal sealed class AuthoredReading(AssetLibrary library, string path, Action<TemplateFault> report)
{
    private readonly List<(XObject Source, Action Assign)> _assignments = [];
    private readonly List<AuthoredTarget> _targets = [];
    private SceneObject? _root;

    public void Fault(XObject source, string message) => report(new TemplateFault(path, ((IXmlLineInfo)source).LineNumber, message));

    /// <summary>Runs code that may throw, such as property setters, and reports its errors as faults of the file.</summary>
    public void Try(XObject source, Action action)
    {
        try
        {
            action();
        }
        catch (Exception error) when (error is not OutOfMemoryException)
        {
            Fault(source, error.Message);
        }
    }

    /// <summary>Reads attributes and inner elements into the target, which belongs to the owner when that is given.</summary>
    public void Read(object target, XElement element, SceneObject? owner = null)
    {
        var read = new AuthoredTarget(target, owner, element);
        _targets.Add(read);
        foreach (var attribute in element.Attributes())
            if (read.ClaimMember(attribute.Name.LocalName) is { } member)
                Assign(member, attribute, Value(member.Type, attribute.Value, attribute, owner));
            else if (attribute.Name == "name" && target is DataAsset asset)
                asset.Name = attribute.Value;
            else
                Unknown(attribute, attribute.Name);
        foreach (var inner in element.Elements())
            if (read.ClaimMember(inner.Name.LocalName) is { } member)
                Assign(member, inner, Value(member.Type, inner, owner));
            else
                Unknown(inner, inner.Name);

        void Assign(AuthoredMember member, XObject source, Func<object?>? value)
        {
            if (value != null)
                _assignments.Add((source, () => member.Set(target, value())));
        }

        void Unknown(XObject source, XName name) => Fault(source, $"{target.GetType().Name} has no '{name.LocalName}', or has it twice.");
    }

    /// <summary>Sets everything that was read. The root is that of the template; a data asset has none.</summary>
    public void Finish(SceneObject? root = null)
    {
        _root = root;
        foreach (var (source, assign) in _assignments)
            Try(source, assign);
        foreach (var target in _targets)
            Try(target.Source, target.BindByName);
        foreach (var target in _targets)
            Try(target.Source, () => Report(target));
    }

    private void Report(AuthoredTarget target)
    {
        foreach (var missing in target.Missing())
            Fault(target.Source, $"{target.Value.GetType().Name} needs {missing}.");
    }

    /// <summary>Reads an element of a member: items of a list, members of a plain object, or a text.</summary>
    private Func<object?>? Value(Type type, XElement element, SceneObject? owner)
    {
        if (AuthoredList.ItemOf(type) is { } item)
            return List(type, item, element.Elements().Select(inner => Value(item, inner, owner)));
        if (!IsPlainObject(type) || (element is { HasElements: false, HasAttributes: false } && element.Value != ""))
        {
            if (element.HasElements || element.HasAttributes)
                Fault(element, $"A file of its own holds the {NameOf(type)}. Name that here.");
            return Value(type, element.Value, element, owner);
        }

        var instance = AuthoredType.Of(type).Make();
        Read(instance, element, owner);
        return () => instance;
    }

    private Func<object?>? Value(Type type, string text, XObject source, SceneObject? owner)
    {
        if (AuthoredList.ItemOf(type) is { } item)
            return List(type, item, text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(part => Value(item, part, source, owner)));
        if (AuthoredReference.IsObjectReference(type) || AuthoredReference.IsAssetReference(type))
            return () => ResolveReference(type, text, source, owner);
        if (AuthoredText.Read(type, text) is { } value)
            return () => value;
        if (AuthoredType.Of(type).FindByPrefix(text) is { } member)
            return Value(member.Type, text[member.Attribute.Prefix!.Length..], source, owner) is { } rest ? () => With(member, rest()) : null;
        Fault(source, $"'{text}' is no {(Nullable.GetUnderlyingType(type) ?? type).Name}.");
        return null;

        object With(AuthoredMember only, object? content)
        {
            var instance = AuthoredType.Of(type).Make();
            only.Set(instance, content);
            return instance;
        }
    }

    private static Func<object?> List(Type type, Type item, IEnumerable<Func<object?>?> values)
    {
        var items = values.ToArray();
        return () => AuthoredList.Make(type, item, Array.ConvertAll(items, value => value?.Invoke()));
    }

    /// <summary>Whether an object of the type can be written out as an element where it is used.</summary>
    private static bool IsPlainObject(Type type) =>
        !AuthoredReference.IsObjectReference(type)
        && (!AuthoredReference.IsAssetReference(type) || type.IsAssignableTo(typeof(DataAsset)))
        && AuthoredType.Of(type).Members.Count > 0;

    private static string NameOf(Type type) =>
        type.IsGenericType ? $"{type.Name.Split('`')[0]}<{string.Join(", ", type.GenericTypeArguments.Select(NameOf))}>" : type.Name;

    /// <summary>An empty text leaves the member empty on purpose.</summary>
    private EngineObject? ResolveReference(Type type, string text, XObject source, SceneObject? owner)
    {
        if (text == "")
            return null;
        var found =
            AuthoredReference.IsAssetReference(type) ? library.Find(text, type)
            : text == "." ? On(owner)
            : InTree() ?? On((library.Find(text, typeof(ObjectTemplate)) as ObjectTemplate)?.Root);
        if (found is null)
            Fault(source, $"There is no {NameOf(type)} at '{text}'.");
        return found;

        EngineObject? On(SceneObject? target) => target is null ? null : AuthoredReference.FindOn(target, type);

        EngineObject? InTree() => _root == null ? null : AuthoredReference.Follow(_root, text, type);
    }
}
