namespace Tesmira.Worlds;

/// <summary>A row of pages, of which one is shown at a time. It is destroyed after the last.</summary>
public sealed class RoomTutorialPopupView : Component
{
    [Authored]
    private readonly List<TutorialBodies> _tutorialBodies = [];

    private int _currentShowIndex;

    private TutorialBodies? Page => _tutorialBodies.ElementAtOrDefault(_currentShowIndex);

    public void ShowNextIfNeed(TutorialType tutorialType)
    {
        if (Page is not { } page || page.TutorialType != tutorialType || (page.IsNotSkipAble && !page.Owner.Active))
            return;
        page.Hide();
        _currentShowIndex++;
        ShowPage();
    }

    /// <summary>Call it when build mode has ended. Only the page that leads into build mode stays.</summary>
    public void ForceCancelIfNeed()
    {
        if (Page is { TutorialType: not TutorialType.Decoration } page)
            page.Hide();
    }

    protected override void OnCreate()
    {
        foreach (var page in _tutorialBodies)
            page.OnClose.Subscribe(_ => ShowNextIfNeed(page.TutorialType)).AddTo(this);
        ShowPage();
    }

    private void ShowPage()
    {
        if (Page is { } page)
            page.Show();
        else
            Owner.Destroy();
    }
}

/// <summary>The buttons that a page can point at.</summary>
public enum AdjustTarget
{
    None,
    BuildMode,
    RoomItem,
    DeleteAll,
}

/// <summary>One page: a bubble that appears after a moment, and shows the button that it is about. A tap on the bubble is as good as one on that button.</summary>
public sealed class TutorialBodies : Component
{
    private const float Gap = 12;
    private const float Margin = 16;
    private const float RingGap = 5;

    /// <summary>A tap this soon after the page has appeared is ignored, because it wasn't meant for it.</summary>
    private const float CloseActivateDuration = 0.5f;

    [Authored]
    private readonly float _showDuration = 0.5f;

    [Authored]
    private readonly AdjustTarget _adjustTarget;

    /// <summary>Whether the page stays where the template places it, and puts a ring around the button. If not, it moves beside the button.</summary>
    [Authored]
    private readonly bool _keepsPlace;

    [Authored]
    private readonly Button _bubble;

    [Authored]
    private readonly TextGraphic _tutorialText;

    [Authored]
    private readonly Button _tutorialCloseButton;

    [Authored]
    private readonly SceneObject _tail;

    [Authored]
    private readonly SceneObject _ring;

    [Inject]
    private readonly RoomService _roomService;

    private IDisposable? _appearing;
    private double _shownAt;

    [Authored]
    public TutorialType TutorialType { get; private set; }

    /// <summary>The page can't be skipped before it has been shown.</summary>
    [Authored]
    public bool IsNotSkipAble { get; private set; }

    public Observable<Unit> OnClose =>
        _tutorialCloseButton.ClickedOrBackKey().Merge(_bubble.Clicked.Where(_ => IsSettled).Do(_ => DoAsItSays())).Where(_ => IsSettled);

    private bool IsSettled => App.Time.UnscaledNow - _shownAt >= CloseActivateDuration;

    private Rect? Target =>
        _adjustTarget switch
        {
            AdjustTarget.BuildMode => _roomService.GetBuildModeButtonBound(),
            AdjustTarget.RoomItem => _roomService.GetRoomItemButtonBound(),
            AdjustTarget.DeleteAll => _roomService.GetRemoveAllItemButtonBound(),
            _ => null,
        };

    public void Show()
    {
        _tutorialText.Text = Localizer.GetString(
            TutorialType switch
            {
                TutorialType.Decoration => Label.RoomDecorationTutorialRoomDecoration,
                TutorialType.OpenFurnitureList => Label.RoomDecorationTutorialPlaceFurniture,
                TutorialType.TapAndMove => Label.RoomDecorationTutorialFurnitureMove,
                _ => Label.RoomDecorationTutorialCameraMove,
            }
        );
        // Pages about decorating wait for the buttons of build mode, which are hidden at first and while a piece is held.
        _appearing = App
            .Frame.Each(Stage.Update)
            .Select(_ => TutorialType == TutorialType.Decoration || _roomService.GetRoomItemButtonBound() is not null)
            .DistinctUntilChanged()
            .Debounce(TimeSpan.FromSeconds(_showDuration))
            .Where(static canShow => canShow)
            .Take(1)
            .Subscribe(_ =>
            {
                Owner.Active = true;
                _shownAt = App.Time.UnscaledNow;
            })
            .AddTo(Owner.Parent!);
    }

    public void Hide()
    {
        _appearing?.Dispose();
        Owner.Active = false;
    }

    protected override void OnLate()
    {
        var button = Target;
        _tail.Active = button is not null && !_keepsPlace;
        _ring.Active = button is not null && _keepsPlace;
        if (button is null)
            return;
        if (_keepsPlace)
            Surround(button.Value);
        else
            MoveBeside(button.Value);
    }

    private void DoAsItSays()
    {
        if (TutorialType == TutorialType.Decoration)
            _roomService.IsBuildMode.Value = true;
        else if (TutorialType == TutorialType.OpenFurnitureList)
            _roomService.NotifyRoomItemButtonTapped();
    }

    private void Surround(Rect button)
    {
        var page = Owner.Rect;
        var min = page.FromScreen(button.Min);
        var max = page.FromScreen(button.Max);
        _ring.Rect.Position = (min + max) / 2 - page.Area.Center;
        _ring.Rect.SetSize(max - min + new Vector2(2 * RingGap));
    }

    private void MoveBeside(Rect button)
    {
        var canvas = Owner.Parent!.Rect;
        var half = Owner.Rect.Area.Size / 2;
        var isAbove = button.Center.Y < App.Screen.Height / 2f;
        var point = canvas.FromScreen(new(button.Center.X, isAbove ? button.Max.Y : button.Min.Y)) - canvas.Area.Center;
        var side = isAbove ? 1 : -1;
        var reach = Math.Max(canvas.Area.Width / 2 - Margin - half.X, 0);
        Owner.Rect.Position = new(Math.Clamp(point.X, -reach, reach), point.Y + side * (Gap + half.Y));
        _tail.Rect.Position = new(point.X - Owner.Rect.Position.X, -side * half.Y);
    }
}
