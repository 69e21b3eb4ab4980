/*
 * Offers lists as scene variables and as inputs, through adapters that edit the list in place. A
 * variable holds its list in a core and hands out one adapter; an input resolves to the variable
 * it references, else to a parameter, else to its own embedded list. The non-generic provider at
 * the base lets WorldListAnyProperty refer to a variable of any item type.
 */
namespace Tesmira.Worlds;

public abstract class WorldListValueSourceProvider : WorldValueSourceProvider
{
    public abstract IWorldListValueSource GetListSource();

    public override IWorldValueSource GetValueSource() => GetListSource();
}

public abstract class WorldListVariable<T> : WorldListValueSourceProvider
{
    private readonly WorldVariableCore<List<T>> _core = new() { Box = { Value = [] } };
    private WorldListValueSourceAdapter<T>? _adapter;

    /// <summary>The current list, at first the authored one.</summary>
    [Authored]
    public List<T> Value
    {
        get => _core.Box.Value!;
        set => _core.Box.Value = value;
    }

    /// <summary>
    /// The adapter is made once and kept, because its subject announces just the edits made through
    /// it: with a second adapter, observers of the first would miss changes.
    /// </summary>
    public WorldListValueSourceAdapter<T> GetTypedListSource() => _adapter ??= new(_core);

    public override IWorldListValueSource GetListSource() => GetTypedListSource();
}

public sealed class WorldListIntVariable : WorldListVariable<int>;

public sealed class WorldListObjectVariable : WorldListVariable<object>;

public sealed class WorldListRidableItemVariable : WorldListVariable<WorldRidableItem>;

/// <summary>A list as an input: "1 2 3", "@Scores" or "$scores".</summary>
public abstract class WorldListProperty<T> : WorldPropertyCore<List<T>, WorldListVariable<T>>
{
    private readonly WorldPropertyEmbeddedValue<List<T>> _embedded = new() { Box = { Value = [] } };
    private WorldListValueSourceAdapter<T>? _adapter;

    [Authored(Prefix = "")]
    public List<T> EmbeddedValue
    {
        get => _embedded.Box.Value!;
        set => _embedded.Box.Value = value;
    }

    public WorldListValueSourceAdapter<T> GetTypedListSource()
    {
        // A reference is looked up on each call and shares the variable's own adapter, so edits
        // made here reach those who observe the variable.
        if (ReferenceValue != null)
            return ReferenceValue.GetTypedListSource();

        // The source is chosen on the first call that gets here and then kept, so ParameterValue
        // has to be set before it.
        _adapter ??= new(ParameterValue ?? (IWorldValueSource<List<T>>)_embedded);
        return _adapter;
    }

    public override IWorldValueSource GetValueSource() => GetTypedListSource();

    /// <summary>The list itself, not a copy.</summary>
    public List<T> GetItems(IWorldVariableContext context) => GetTypedListSource().GetValue(context) ?? [];
}

public sealed class WorldListIntProperty : WorldListProperty<int>;

public sealed class WorldListObjectProperty : WorldListProperty<object>;

public sealed class WorldListRidableItemProperty : WorldListProperty<WorldRidableItem>
{
    /// <summary>The first item that nobody is riding.</summary>
    public WorldRidableItem? FindFree(IWorldVariableContext context) => GetItems(context).Find(static item => !item.IsLocking.CurrentValue);
}

/// <summary>A list variable with items of any type.</summary>
public sealed class WorldListAnyProperty : IWorldValueSourceProvider
{
    [Authored(Prefix = "@")]
    public WorldListValueSourceProvider? ReferenceValue { get; set; }

    /// <summary>
    /// Null without a reference, so callers must check.
    /// </summary>
    public IWorldListValueSource? GetListSource() => ReferenceValue != null ? ReferenceValue.GetListSource() : null;

    public IWorldValueSource? GetValueSource() => GetListSource();
}
