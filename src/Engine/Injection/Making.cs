namespace Engine;

/// <summary>An object that a container is making or filling, with its binding, its arguments, and the dependency that is being resolved.</summary>
internal sealed class Making(MakingChain chain, Type type, Binding? binding, Arguments arguments) : IDisposable
{
    public Type Type => type;
    public Binding? Binding => binding;
    public Arguments Arguments => arguments;

    /// <summary>The dependency that is being resolved, for error messages.</summary>
    public Dependency? Asking { get; set; }

    /// <summary>Stores a single instance before its members are filled, so that two services can have each other as members.</summary>
    public void Tell(object instance) => binding?.Keep(instance);

    public void Dispose() => chain.End(this);

    public override string ToString() =>
        Names.Of(type) + (Asking == null ? "" : $" ({Asking.Name})") + (binding == null ? "" : $", bound in {binding.Place}");
}
