namespace Tesmira.Features;

/// <summary>Offers the way back while a tap has hidden the interface: many hide it by accident, with a click that misses a button.</summary>
public sealed class HiddenInterface : Component
{
    private const float Margin = 16;
    private static readonly TimeSpan SettleTime = TimeSpan.FromSeconds(0.5);

    [Authored]
    private readonly Button _showInterfaceButton;

    [Inject]
    private readonly AvatarGesture _avatarGesture;

    [Inject]
    private readonly InterfaceVisibility _interfaceVisibility;

    [Inject]
    private readonly VosselService _vosselService;

    protected override void OnStart()
    {
        _showInterfaceButton.Clicked.Subscribe(_ => _avatarGesture.ShouldUiHidden.Value = false).AddTo(this);
        // A call may end by itself, and lead back to a window whose interface no tap hides.
        _avatarGesture
            .HiddenByTap.Select(static _ => true)
            .Merge(_avatarGesture.ShouldUiHidden.Where(static isHidden => !isHidden))
            .CombineLatest(App.Frame.Watch(() => _interfaceVisibility.IsHidden), static (byTap, isHidden) => byTap && isHidden)
            .DistinctUntilChanged()
            .Subscribe(Show)
            .AddTo(this);
        // People and the whiteboard follow the window first.
        Owner.Rect.Changed.Debounce(SettleTime).Where(_ => _showInterfaceButton.Owner.Active).Subscribe(_ => Place()).AddTo(this);
    }

    private void Show(bool isHidden)
    {
        var button = _showInterfaceButton.Owner;
        button.Active = isHidden;
        // It has no size before.
        if (isHidden)
            button.Rect.Changed.Take(1).Subscribe(_ => Place()).AddTo(this);
    }

    /// <summary>
    /// The button lies above, free of a world's stick, and beside a whiteboard, which isn't hidden. In a talk it lies below, since the members' names are
    /// above.
    /// </summary>
    private void Place()
    {
        var edge = new Vector2(0.5f, _vosselService.IsActive ? 0 : 1);
        var rect = _showInterfaceButton.Owner.Rect;
        rect.AnchorMin = edge;
        rect.AnchorMax = edge;
        rect.Pivot = edge;
        SeenThing[] things =
        [
            .. WhiteBoardView.FindShown().Select(static board => new SeenThing(board, SeenThings.Usual)),
            .. FacesOnScreen.FindBare().Select(static face => new SeenThing(face, SeenThings.Face)),
        ];
        SeenThings.MakeRoom(_showInterfaceButton.Owner, new Vector2(0, _vosselService.IsActive ? Margin : -Margin), things, Margin);
    }
}
