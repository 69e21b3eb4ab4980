namespace Tesmira.Core;

/// <summary>Detects the next tap anywhere, removes itself, and passes the tap on to what lies beneath.</summary>
public sealed class TouchCover : Component, IHitFilter
{
    [Inject]
    private readonly UICounter _uiCounter;

    private bool _isCounted;
    private bool _isTouched;

    public Action? ShowCallback { private get; set; }

    /// <summary>Runs when a tap has removed the cover.</summary>
    public Action? CloseCallback { private get; set; }

    /// <summary>A second cover is removed without a callback.</summary>
    public void Show()
    {
        _isCounted = _uiCounter.ShouldShow(nameof(TouchCover));
        if (_isCounted)
            ShowCallback?.Invoke();
        else
            Owner.Destroy();
    }

    bool IHitFilter.Accepts(Vector2 screenPoint) => !_isTouched;

    protected override void OnCreate() => Owner.On(PointerAction.Click).Take(1).Subscribe(ForwardClick).AddTo(this);

    protected override void OnDestroy()
    {
        if (!_isCounted)
            return;
        _uiCounter.Clear(nameof(TouchCover));
        if (_isTouched)
            CloseCallback?.Invoke();
    }

    /// <summary>Each control under the finger gets the tap once, however many of its graphics are hit.</summary>
    private void ForwardClick(PointerEvent click)
    {
        _isTouched = true;
        Owner.Destroy();
        var hits = new List<SceneObject>();
        App.Ui.Hit(click.Position, hits);
        foreach (var target in hits.Select(hit => hit.GetAbove<Control>() is { } control ? control.Owner : hit).Distinct().ToArray())
            App.Ui.Send(target, click);
    }

    public sealed class Factory : Factory<TouchCover>;
}

public sealed class TouchCoverFactory(TouchCover.Factory factory, UIManager uiManager)
{
    /// <summary>A cover on the middle canvas; the caller shows it.</summary>
    public TouchCover Make(Action? showAction, Action? closeAction)
    {
        var cover = factory.Create();
        cover.ShowCallback = showAction;
        cover.CloseCallback = closeAction;
        cover.Owner.SetParent(uiManager.MiddleCanvas, Keep.Local);
        return cover;
    }
}
