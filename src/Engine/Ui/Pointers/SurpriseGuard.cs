namespace Engine;

/// <summary>
/// Lies invisibly over something that has come by itself, and takes the taps and keys that were meant for what was there before. If the user
/// taps or types on, it stays until they pause. Whoever still taps when they must have seen it means it.
/// </summary>
internal sealed class SurpriseGuard : Component, IHitFilter
{
    public const double MinSeconds = 0.7;

    /// <summary>After so long everybody has seen what has come, except who looks at the text that they type.</summary>
    private const double SecondsToSee = 2;

    private double _endsAt;
    private double _unseenUntil;

    /// <summary>How long the moment is that still has to begin: the frame in which something comes may be a slow one.</summary>
    private double _newSeconds;
    private bool _awaitsPause;

    /// <summary>What it lies over, which may be destroyed by now.</summary>
    private SceneObject? _guarded;

    /// <summary>Where that is, or was when it went; null for the whole window.</summary>
    private Rect? _area;

    /// <summary>Whoever has clicked beside it doesn't repeat a press there any more, and may have opened something that lies there now.</summary>
    private bool HasUserGoneOn => _awaitsPause && _area is { } area && App.Ui.Pointers.ClickedPoint is { } click && !area.Contains(click.Position);

    public static SurpriseGuard Make(SceneObject? guarded)
    {
        var canvas = new SceneObject("SurpriseGuard").Add<Canvas>();
        canvas.Place = CanvasPlace.Front; // as the host's own, which would lie before it else
        canvas.Layer = UiLayer.Host;
        canvas.Order = 1; // over the host's own questions
        var area = new SceneObject("Area", canvas.Owner).Add<HitArea>().Owner;
        area.Rect.AnchorMin = Vector2.Zero;
        area.Rect.AnchorMax = Vector2.One;
        area.Rect.SizeDelta = Vector2.Zero;
        var guard = area.Add<SurpriseGuard>();
        guard._guarded = guarded;
        guard._area = guarded?.Rect.OnScreen();
        return guard;
    }

    /// <summary>While it already lies over something else, it goes on to guard that, too.</summary>
    public void Begin(bool awaitsPause, double seconds, SceneObject? guarded)
    {
        if (!ReferenceEquals(guarded, _guarded))
            _area = null;
        _newSeconds = Math.Max(_newSeconds, seconds);
        _awaitsPause |= awaitsPause;
    }

    /// <summary>Call it at each tap or key.</summary>
    public void AwaitPause()
    {
        if (_awaitsPause)
            StayFor(Ui.PauseSeconds);
    }

    /// <summary>Around something small, the user types, walks and takes photos on. Only the back key could close it.</summary>
    public bool HoldsBack(Key key) => _area is null || key == Key.Escape;

    public bool Accepts(Vector2 screenPoint) => _area is not { } area || area.Contains(screenPoint);

    protected override void OnCreate() => Owner.On(PointerAction.Press).Subscribe(_ => AwaitPause()).AddTo(this);

    protected override void OnUpdate()
    {
        if (_area is not null && _guarded != null)
            _area = _guarded.Rect.OnScreen();
        if (_newSeconds > 0)
        {
            StayFor(_newSeconds);
            // The first of these clicks may have come before the surprise.
            if (_awaitsPause)
                StayFor(Ui.PauseSeconds - (App.Time.UnscaledNow - App.Input.PressedAt));
        }
        if (_newSeconds > 0 || App.Ui.IsTyping)
            _unseenUntil = Math.Max(_endsAt, App.Time.UnscaledNow + SecondsToSee);
        _newSeconds = 0;
        if (App.Time.UnscaledNow >= Math.Min(_endsAt, _unseenUntil) || HasUserGoneOn)
            Owner.Parent!.Destroy();
    }

    private void StayFor(double seconds) => _endsAt = Math.Max(_endsAt, App.Time.UnscaledNow + seconds);
}
