/*
 * Holds one object's listeners in two tables indexed by action: subscribing through PointerRoute
 * fills them, and PointerDispatcher asks and emits through them.
 */
namespace Engine;

/// <summary>The subscribers to pointer events of one object. Created with the first of them.</summary>
internal sealed class PointerSubscribers
{
    /// <summary>
    /// The action itself is the index, so the enum's values must run from 0 without gaps.
    /// </summary>
    private static readonly int Actions = Enum.GetValues<PointerAction>().Length;

    private readonly Listeners<PointerEvent>?[] _handlers = new Listeners<PointerEvent>?[Actions];
    private readonly Listeners<PointerEvent>?[] _watchers = new Listeners<PointerEvent>?[Actions];

    /// <summary>Set by <see cref="PointerRoute.ShowPointer"/>.</summary>
    public PointerShape? Shape { get; set; }

    public static PointerSubscribers Of(SceneObject element) => element.Pointers ??= new PointerSubscribers();

    public Listeners<PointerEvent> Handlers(PointerAction action) => _handlers[(int)action] ??= new();

    public Listeners<PointerEvent> Watchers(PointerAction action) => _watchers[(int)action] ??= new();

    /// <summary>
    /// A list without listeners counts like a missing one, so the search for a handler goes on to
    /// the parent.
    /// </summary>
    public bool Handles(PointerAction action) => _handlers[(int)action] is { Any: true };

    public void Handle(in PointerEvent pointer) => _handlers[(int)pointer.Action]?.Emit(pointer);

    public void Watch(in PointerEvent pointer) => _watchers[(int)pointer.Action]?.Emit(pointer);
}
