/*
 * Base of the script expressions: the component is at once the provider, the source and the getter
 * of its value. A typed read spends one call of the context's budget and then runs OnGetValue,
 * which reads the inputs and so recurses through nested expressions. Derived classes supply Inputs
 * and OnGetValue, and override OnInputsChanged if their changes come from elsewhere.
 */
namespace Tesmira.Worlds;

/// <summary>A value that is computed from its inputs at every read, and cannot be written.</summary>
public abstract class WorldExpression<T> : WorldValueSourceProvider, IWorldValueSourceGetterProvider<T>, IWorldValueSourceGetter<T>
{
    private readonly WorldBoxedValue<T> _temporaryValue = new();
    /// <summary>
    /// The guards must not be readonly, or Ask would set its flag on a copy. They are separate
    /// because merging the changes also asks the inputs whether they are observable.
    /// </summary>
    private CycleGuard _observableGuard;
    private CycleGuard _changesGuard;

    protected abstract IWorldValueSourceProvider[] Inputs { get; }

    public override IWorldValueSource GetValueSource() => this;

    public IWorldValueSourceGetter<T> GetValueSourceGetter() => this;

    T? IWorldValueSourceGetter<T>.GetValue(IWorldVariableContext context) => context.VerifyMethodCall() ? OnGetValue(context) : default;

    IWorldBoxedValue IWorldValueSource.GetBoxedValue(IWorldVariableContext context)
    {
        _temporaryValue.Value = OnGetValue(context);
        return _temporaryValue;
    }

    bool IWorldValueSource.IsReadOnly(IWorldVariableContext context) => true;

    WorldPrimitiveType IWorldValueSource.GetPrimitiveType(IWorldVariableContext context) => _temporaryValue.GetPrimitiveType();

    bool IWorldValueSource.TrySetBoxedValue(IWorldVariableContext context, IWorldBoxedValue newValue, out bool modified) => modified = false;

    /// <summary>
    /// A single constant or action parameter among the inputs makes this false; an expression
    /// without inputs counts as observable.
    /// </summary>
    bool IWorldValueSource.IsObservable(IWorldVariableContext context) =>
        _observableGuard.Ask(() => Inputs.All(input => input.IsObservable(context)), inCycle: false);

    Observable<Unit> IWorldValueSource.OnUpdated(IWorldVariableContext context) =>
        _changesGuard.Ask(() => OnInputsChanged(context), inCycle: Observable.Empty<Unit>());

    protected abstract T? OnGetValue(IWorldVariableContext context);

    protected virtual Observable<Unit> OnInputsChanged(IWorldVariableContext context) =>
        Inputs is [var only] ? only.OnValueChanged(context) : Inputs.MergeOnValueChanged(context);
}
