namespace Engine;

// Scene objects from a container: everything in them is injected before it wakes.
public sealed partial class Container
{
    /// <summary>Adds a component that is injected before its creation step.</summary>
    public T Add<T>(SceneObject sceneObject)
        where T : Component
    {
        using var making = Chain.Begin(typeof(T), null, new Arguments([]));
        return (T)MakeOn(sceneObject, making);
    }

    /// <summary>Copies a template, makes the containers it carries, injects all components, then lets them wake.</summary>
    public SceneObject Instantiate(ObjectTemplate template, SceneObject? parent = null) => Instantiate(template.Root, parent, null);

    /// <summary>The same for a component that was authored as a reference to a template's root.</summary>
    public T Instantiate<T>(T template, SceneObject? parent = null)
        where T : Component => Instantiate(template, parent, null);

    /// <summary>Copies a template and returns the copy's component of the wanted type.</summary>
    internal object MakeFromTemplate(ObjectTemplate template, Making making)
    {
        var product = FindOn(template.Root, making.Type);
        var instance = Instantiate(product, null, making);
        Own(making, instance.Owner);
        return instance;
    }

    internal object MakeOnNewObject(Making making)
    {
        var owner = SceneObject.OutsideScene(making.Type.Name);
        var instance = MakeOn(owner, making);
        Own(making, owner);
        owner.SetParent(null, Keep.Local);
        return instance;
    }

    internal Component FindOn(SceneObject root, Type type)
    {
        foreach (var component in root.GetAllBelow<Component>(inactiveToo: true))
            if (type.IsInstanceOfType(component))
                return component;
        throw Chain.Fault($"Neither '{root.Name}' nor anything below it carries a {Names.Of(type)}.");
    }

    private Component MakeOn(SceneObject owner, Making making)
    {
        var component = (Component)AuthoredType.Of(making.Type).Make();
        component.PutOn(owner);
        making.Tell(component);
        Fill(component, making);
        return owner.Put(component);
    }

    /// <summary>The object of a single component ends with the container.</summary>
    private void Own(Making making, SceneObject owner)
    {
        if (making.Binding is { IsSingle: true })
            _objects.Add(owner);
    }

    /// <param name="making">What the copy is made for; its arguments go to the copy of the original.</param>
    private T Instantiate<T>(T original, SceneObject? parent, Making? making)
        where T : EngineObject
    {
        var copy = Copying.CopyOutsideScene(original);
        var root = Copying.RootOf(copy);
        try
        {
            making?.Tell(copy);
            if (root.Get<Installer>() is null)
                BindShared(root);
            CreateContainers(root);
            Inject(root, copy, making);
        }
        catch
        {
            root.DestroyNow();
            throw;
        }
        Copying.Attach(root, parent);
        return copy;
    }

    /// <summary>Gives each object with installers its own container, from the root down.</summary>
    private void CreateContainers(SceneObject part)
    {
        var container = this;
        if (part.Get<Installer>() is not null)
        {
            container = new Container(this) { _installing = true };
            part.Destroyed.Subscribe(_ => container.Dispose());
            foreach (var installer in part.GetAll<Installer>())
            {
                installer.OwnContainer = container;
                Inject(installer);
            }
            foreach (var installer in part.GetAll<Installer>())
                installer.InstallBindings();
            container.BindShared(part);
            container.Complete();
        }
        foreach (var child in part.Children)
            container.CreateContainers(child);
    }

    /// <summary>Binds the components that are shared on the object and below, down to the next object with an installer.</summary>
    private void BindShared(SceneObject part)
    {
        foreach (var shared in part.GetAll<Shared>())
        {
            var type = shared.Target.GetType();
            var binding = Add(new Binding(this, [type], $"the {nameof(Shared)} on '{part.Name}'")).ToInstance(shared.Target);
            part.Destroyed.Subscribe(_ => Remove(binding, type));
        }
        foreach (var child in part.Children)
            if (child.Get<Installer>() is null)
                BindShared(child);
    }

    private void Inject(SceneObject part, EngineObject product, Making? making)
    {
        var container = part.Get<Installer>() is { } installer ? installer.OwnContainer! : this;
        foreach (var component in part.Components)
            if (making != null && component == product)
                container.Fill(component, making);
            else if (component is not Installer)
                container.Inject(component);
        foreach (var child in part.Children)
            container.Inject(child, product, making);
    }
}
