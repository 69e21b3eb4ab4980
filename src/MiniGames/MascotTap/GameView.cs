/*
 * Turns taps, new totals and the end of the game into what the player sees. Setup comes first: it
 * starts the total, flashes the hint and subscribes to the buttons. SetCount then passes each
 * total to both the counter and the leaderboard, so the two agree. Opening the leaderboard hides
 * the mascot if the panel would cover it, and ThankAsync finally replaces the whole view with the
 * result.
 */
namespace Tesmira.MiniGames.ZadovadoduVar;

/// <summary>The mascot, the total above it, and the leaderboard.</summary>
public sealed class GameView : Component
{
    private const float ShowDuration = 0.3f;
    private const float WobbleSeconds = 0.5f;
    private const float ThanksSeconds = 4;
    private const float HintSeconds = 10;

    [Authored]
    private readonly Button _zuzorivariButton;

    [Authored]
    private readonly SceneObject _mascot;

    [Authored]
    private readonly CountView _countView;

    [Authored]
    private readonly SceneObject _hint;

    [Authored]
    private readonly Button _rankingButton;

    [Authored]
    private readonly RankingView _rankingView;

    [Authored]
    private readonly CountCreator _countCreator;

    [Authored]
    private readonly SceneObject _thanks;

    [Authored]
    private readonly TextGraphic _thanksText;

    /// <summary>Shown to the live's owner.</summary>
    [Authored]
    public Button EndButton { get; private set; }

    public Observable<Unit> OnClickZuzorivari => _zuzorivariButton.Clicked;

    /// <summary>
    /// Compares screen edges: the panel reaches the mascot once its right edge passes the button's
    /// left edge.
    /// </summary>
    private bool DoesRankingCoverMascot => _rankingView.Owner.Rect.OnScreen().Max.X > _zuzorivariButton.Owner.Rect.OnScreen().Min.X;

    public void Setup(BigInteger count, int gameId, LiveGamingMedia media, bool isOwner)
    {
        _countView.Init(count);
        _rankingView.SetTotal(count);
        _countView.Show(true, ShowDuration);
        _hint.FlashAsync(ShowDuration, HintSeconds, ShowDuration, Lifetime).Forget();
        OnClickZuzorivari.Subscribe(_ => Wobble()).AddTo(this);
        _rankingButton
            .Clicked.Merge(BackKeyHelper.PressesFor(_rankingButton, () => _rankingView.Enable))
            .Subscribe(_ => ToggleRanking(gameId, media, isOwner))
            .AddTo(this);
        // The panel can start or stop covering the mascot when this view's size changes, so an
        // open list is checked again.
        Owner.Rect.Changed.Where(_ => _rankingView.Enable).Subscribe(_ => ShowMascot(!DoesRankingCoverMascot)).AddTo(this);
    }

    public void SetCount(BigInteger count)
    {
        _countView.SetCount(count);
        _rankingView.SetTotal(count);
    }

    public void SpawnOwnCount(int count) => _countCreator.Spawn(count, CountCreateType.Own);

    public void SpawnOthersCount(int count) => _countCreator.Spawn(count, CountCreateType.Others);

    /// <summary>Nothing but the result stays, low enough to leave the faces free, and in front of the room to which the live may return.</summary>
    public Task ThankAsync(BigInteger total, int own)
    {
        Owner.Require<Canvas>().Layer = UiLayer.GameDialog;
        // Must run before FlashAsync, which activates the thanks again; the other children stay
        // inactive.
        foreach (var part in Owner.Children)
            part.Active = false;
        _thanksText.Text = Localizer.GetFormattedString(Label.MascotTapThanks, total, own);
        return _thanks.FlashAsync(ShowDuration, ThanksSeconds, ShowDuration, Lifetime);
    }

    private void Wobble()
    {
        // A quick second tap restarts the wobble, instead of leaving two tweens to write the same
        // angle.
        _mascot.KillTweens();
        // Five half-swings that die out: at 0.1 the angle is 10 * 0.9 * sin(π/2) = 9 degrees, at 1
        // it is 0.
        Tween
            .Value(0, 1, WobbleSeconds, time => _mascot.LocalAngles = new Vector3(0, 0, 10 * (1 - time) * MathF.Sin(time * 5 * MathF.PI)))
            .BoundTo(_mascot);
    }

    /// <summary>With its total.</summary>
    private void ShowMascot(bool isShown)
    {
        _countView.Show(isShown, ShowDuration);
        var group = _zuzorivariButton.Owner.Require<CanvasGroup>();
        group.KillTweens();
        // Fading changes only the opacity, so touches are switched separately, and at once.
        group.TakesTouches = isShown;
        group.FadeTo(isShown ? 1 : 0, ShowDuration);
    }

    private void ToggleRanking(int gameId, LiveGamingMedia media, bool isOwner)
    {
        // Enable still tells the state before this click, because it changes only when a fade
        // ends. Closing therefore always brings the mascot back, while opening keeps it only if it
        // isn't covered.
        ShowMascot(_rankingView.Enable || !DoesRankingCoverMascot);
        if (_rankingView.Enable)
        {
            _rankingView.Hide(ShowDuration);
            return;
        }
        _rankingView.Setup(gameId, media, GameManager.RankingKey, isOwner).Forget();
        _rankingView.Show(ShowDuration);
    }
}
