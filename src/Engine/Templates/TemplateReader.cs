using System.Xml.Linq;

namespace Engine;

/// <summary>
/// Makes the tree of a template file: "Object" is a scene object, "Use" puts in another template, every other element is a
/// component by its class name.
/// </summary>
internal sealed class TemplateReader(AssetLibrary library, AuthoredClasses classes, AuthoredReading reading)
{
    private const string ObjectElement = "Object";
    private const string UseElement = "Use";

    /// <summary>The elements that stand for objects, and with which a template may begin.</summary>
    public static readonly string[] Elements = [ObjectElement, UseElement];

    /// <summary>Each object and component that came in through a "Use", with the root of the copied template.</summary>
    private readonly Dictionary<EngineObject, SceneObject> _used = [];

    /// <summary>What an element of the file was merged into already, so that the next element of the same name takes the next object.</summary>
    private readonly HashSet<EngineObject> _merged = [];

    /// <summary>Makes the tree outside the scene. <see cref="Finish"/> sets the members of its components.</summary>
    public SceneObject Read(XElement root) => ReadObject(root, null);

    public void Finish(SceneObject root, XElement element)
    {
        reading.Finish(root);
        foreach (var (part, _) in _used)
            if (part is Component { Alive: true } component)
                reading.Try(element, new AuthoredTarget(component, component.Owner, element).BindByName);
    }

    private static bool IsObject(XElement element) => Elements.Contains(element.Name.LocalName);

    private SceneObject ReadObject(XElement element, SceneObject? parent)
    {
        var created = element.Name.LocalName == UseElement ? Use(element, parent) : Make(element.Attribute("name")?.Value ?? ObjectElement, parent);
        Fill(created, element);
        return created;
    }

    private static SceneObject Make(string name, SceneObject? parent) =>
        parent is null ? SceneObject.OutsideScene(name) : new SceneObject(name, parent) { Layer = parent.Layer };

    private SceneObject Use(XElement element, SceneObject? parent)
    {
        var path = element.Attribute("template")?.Value ?? "";
        var template = library.Find(path, typeof(ObjectTemplate)) as ObjectTemplate;
        if (template is null || template.IsBeingMade)
        {
            reading.Fault(element, template is null ? $"There is no template '{path}'." : $"The template '{path}' is part of itself.");
            return Make(element.Attribute("name")?.Value ?? UseElement, parent);
        }

        var used = Copying.CopyOutsideScene(template.Root);
        used.Name = template.Root.Name;
        if (parent is not null)
            Copying.Attach(used, parent);
        foreach (var part in used.SelfAndBelow())
        {
            _used.Add(part, used);
            foreach (var component in part.GetAll<Component>())
                _used.Add(component, used);
            if (parent is not null && part.Layer == 0)
                part.Layer = parent.Layer;
        }
        return used;
    }

    /// <summary>Adds the components first: some give the object a rectangle, and then the objects that are made below it get one too.</summary>
    private void Fill(SceneObject target, XElement element)
    {
        foreach (var inner in element.Elements().Where(inner => !IsObject(inner)))
            if (classes.Find(inner.Name.LocalName, typeof(Component), out var fault) is { } type)
                reading.Read(Merge(target, type) ?? target.Add(type), inner, target);
            else
                reading.Fault(inner, fault);
        ObjectAttributes.Read(target, element, reading);
        foreach (var inner in element.Elements().Where(IsObject))
            if (inner.Name.LocalName == ObjectElement && Merge(target, inner.Attribute("name")?.Value) is { } present)
                Fill(present, inner);
            else
                ReadObject(inner, target);
    }

    /// <summary>The nearest object of the name that came in together with the target.</summary>
    private SceneObject? Merge(SceneObject target, string? name) =>
        name != null && _used.TryGetValue(target, out var used)
            ? AuthoredReference.Nearest(target, name, part => TryClaim(part, used) ? part : null)
            : null;

    /// <summary>The component of this type that came in with the target. A component of a base class is replaced by a new one of this type.</summary>
    private Component? Merge(SceneObject target, Type type)
    {
        if (!_used.TryGetValue(target, out var used))
            return null;
        foreach (var present in target.GetAll<Component>())
            if (type.IsInstanceOfType(present) && TryClaim(present, used))
                return present;
        foreach (var present in target.GetAll<Component>())
            if (present.GetType().IsAssignableFrom(type) && TryClaim(present, used))
                return Replace(present, target.Add(type), used);
        return null;
    }

    /// <summary>Whether the part came in with this template and nothing was merged into it yet. Marks it as merged.</summary>
    private bool TryClaim(EngineObject part, SceneObject used) => _used.GetValueOrDefault(part) == used && _merged.Add(part);

    private static Component Replace(Component @base, Component derived, SceneObject used)
    {
        AuthoredType.Of(@base.GetType()).Copy(@base, derived, new Dictionary<EngineObject, EngineObject>());
        @base.DestroyNow();
        // References to the old component must lead to the new one.
        var copies = new Dictionary<EngineObject, EngineObject> { [@base] = derived };
        foreach (var component in used.GetAllBelow<Component>(inactiveToo: true))
            AuthoredType.Of(component.GetType()).Redirect(component, copies);
        return derived;
    }
}
