namespace Tesmira.Core;

/// <summary>Something that the back key can close. <see cref="BackKey"/> chooses whose turn it is, so no window needs to know what lies over it.</summary>
public sealed class BackKeyTarget : Component
{
    private readonly Subject<Unit> _presses = new();

    public BackKeyTarget() => FindPlace = () => Owner;

    /// <summary>While this returns false, the back key goes to the target behind.</summary>
    public Func<bool> IsReady { internal get; set; } = static () => true;

    /// <summary>For a host's screen that closes only with an answer.</summary>
    public bool WaitsForAnswer { private get; set; }

    /// <summary>Finds what a finger would have to reach to close it: its own object, unless that lets touches through to what is behind.</summary>
    public Func<SceneObject> FindPlace { private get; set; }

    /// <summary>Whether the user can go on beside it, as while a call rings.</summary>
    public bool IsOptional { internal get; set; }

    /// <summary>Whether it belongs to the place where the user is, and covers nothing there: another view of it, or the way out.</summary>
    public bool IsOfPlace { internal get; set; }

    public Observable<Unit> Presses => _presses;

    internal double OpenedAt { get; private set; }

    /// <summary>Debug windows lie over all windows, even over those that opened later.</summary>
    internal bool IsDebugWindow => Owner.GetAbove<DebugMovableWindow>() != null;

    /// <summary>Whether any part of it is uncovered. What isn't on the screen, such as the stage, can't be covered. A hidden button can't be pressed.</summary>
    internal bool IsReachable
    {
        get
        {
            var place = FindPlace();
            return !place.HasRect || (place.Get<Button>() != null ? place.IsInReach() : !place.IsCovered());
        }
    }

    /// <summary>Whether the user has to answer it before they go on.</summary>
    internal bool IsQuestion => !IsOptional && FindPlace().UiLayerOf() is UiLayer.GameDialog or UiLayer.Reveal or UiLayer.Dialog or UiLayer.Host;

    /// <summary>Whether the user has opened it over the window.</summary>
    internal bool IsPanel => !IsOptional && !WaitsForAnswer && FindPlace().UiLayerOf() is UiLayer.Panel or UiLayer.Host;

    /// <summary>Whether it closes the window itself.</summary>
    internal bool IsWindow => FindPlace().UiLayerOf() is UiLayer.Window or UiLayer.Controls;

    /// <summary>Whether the user has opened it, and goes on in the place where they are once it is closed.</summary>
    internal bool IsOpened => !IsOptional && !IsOfPlace;

    /// <summary>Whether the back key closes something in this area, if it goes to this target.</summary>
    internal bool IsIn(SceneObject area) => FindPlace().IsBelow(area);

    internal void Press() => _presses.OnNext(Unit.Default);

    protected override void OnCreate() => BackKey.Listen();

    protected override void OnEnable() => OpenedAt = App.Time.UnscaledNow;
}
