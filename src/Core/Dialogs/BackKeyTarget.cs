namespace Tesmira.Core;

/// <summary>Something that the back key can close. <see cref="BackKey"/> chooses whose turn it is, so no window needs to know what lies over it.</summary>
public sealed class BackKeyTarget : Component
{
    private const int Columns = 3;
    private const int Rows = 5;

    private readonly Subject<Unit> _presses = new();
    private readonly List<SceneObject> _hits = [];

    /// <summary>While it is not, the key goes to what lies behind.</summary>
    public Func<bool> IsReady { internal get; set; } = static () => true;

    public Observable<Unit> Presses => _presses;

    internal double OpenedAt { get; private set; }

    internal bool IsOfDialog => Owner.GetAbove<ScreenTouchBlock>() != null;

    /// <summary>Whether a tap could reach any of the button that closes it.</summary>
    internal bool IsInSight
    {
        get
        {
            if (Owner.Get<Button>() == null)
                return true;
            var area = Owner.Rect.OnScreen();
            for (var i = 0; i < Columns * Rows; i++)
            {
                _hits.Clear();
                App.Ui.Hit(area.Min + area.Size * new Vector2((i % Columns + 0.5f) / Columns, (i / Columns + 0.5f) / Rows), _hits);
                if (_hits is [var front, ..] && front.IsBelow(Owner))
                    return true;
            }
            return false;
        }
    }

    internal void Press() => _presses.OnNext(Unit.Default);

    protected override void OnCreate() => BackKey.Listen();

    protected override void OnEnable() => OpenedAt = App.Time.UnscaledNow;
}
