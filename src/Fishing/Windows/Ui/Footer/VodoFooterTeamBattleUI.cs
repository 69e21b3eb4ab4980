/*
 * Shares a team battle's scores, log and gauge cover through three synchronized values and draws
 * them in the footer. Initialize must run before any setter, because it creates those values. The
 * setters go through Write, and the drawing follows the host's values through subscriptions.
 * OnScore filters what arrives and starts a tween that calls Draw with the scores in between. Draw
 * updates _lead, from which ShowLead, together with the cover, chooses the marks.
 */
using System.Text.Json.Serialization;

namespace Tesmira.Fishing;

/// <summary>
/// OnScore compares two of these by value, so a further constructor parameter would also count as a
/// change of score.
/// </summary>
public sealed record VodoFooterBattleScoreData(
    [property: JsonPropertyName("Timestamp")] long Timestamp,
    [property: JsonPropertyName("MyTeamScore")] long MyTeamScore,
    [property: JsonPropertyName("OpponentTeamScore")] long OpponentTeamScore
)
{
    [JsonIgnore]
    public long TotalScore => MyTeamScore + OpponentTeamScore;

    /// <summary>
    /// Without points the gauge stands in the middle. Scores of 300 and 100 give 0.75.
    /// </summary>
    [JsonIgnore]
    public float MyTeamAdvantage => TotalScore == 0 ? 0.5f : (float)((double)MyTeamScore / TotalScore);
}

/// <summary>Both scores on one gauge, and the log of what the other team does. The owner's device sets them; every device shows them.</summary>
public sealed class VodoFooterTeamBattleUI : VodoFooterUIBase
{
    private const float MaxGaugeWidth = 800;
    private const float EffectPlayDuration = 1.3f;
    private const int PreloadCount = 6;
    private static readonly VodoFooterBattleScoreData NoScore = new(0, 0, 0);

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly ScreenTransitionManager _screenTransitionManager;

    [Inject]
    private readonly SoundManager _soundManager;

    [Authored]
    private readonly Image _imageMyTeamLeaderFaceIcon;

    [Authored]
    private readonly Image _imageOpponentTeamLeaderFaceIcon;

    [Authored]
    private readonly TextGraphic _textMyTeamScore;

    [Authored]
    private readonly TextGraphic _textOpponentTeamScore;

    [Authored]
    private readonly SceneObject _rectMyTeamGauge;

    [Authored]
    private readonly SceneObject _rectOpponentTeamGauge;

    [Authored]
    private readonly SceneObject _rectGaugeCenter;

    [Authored]
    private readonly List<SceneObject> _animatorMyTeamWin = [];

    [Authored]
    private readonly List<SceneObject> _animatorMyTeamLose = [];

    [Authored]
    private readonly SceneObject _animatorBlindGauge;

    [Authored]
    private readonly VodoFooterBattleLog _battleLog;

    [Authored]
    private readonly BubbleEffectModel _bubbleEffectModel;
    private SynchronizedValue<VodoFooterBattleScoreData?> _score = null!;
    private SynchronizedValue<VodoFooterBattleLogData?> _log = null!;
    private SynchronizedValue<bool> _blindGauge = null!;
    /// <summary>
    /// The newest score that OnScore has let through. While a count runs, the gauge is still on its
    /// way to it.
    /// </summary>
    private VodoFooterBattleScoreData _last = NoScore;
    private Tween? _counting;
    private BubbleEffectObjectPool? _bubbles;
    /// <summary>
    /// The sign of the lead last drawn: 1 for my team, -1 for the opponent, 0 for a tie.
    /// </summary>
    private int _lead;

    public ReadOnlyReactiveProperty<VodoFooterBattleScoreData?> Score => _score.GetReactivePropertyOfHost();

    public override void Initialize()
    {
        _log = Synchronized.Retained<VodoFooterBattleLogData?>("VodoFooterTeamBattleUI_BattleLogData");
        _score = Synchronized.Retained<VodoFooterBattleScoreData?>("VodoFooterTeamBattleUI_BattleScoreData");
        _blindGauge = Synchronized.Retained<bool>("VodoFooterTeamBattleUI_BlindGauge");
        // Needs the three values above, since it writes to the score and the display reset must
        // precede the first value from a subscription.
        SetInitializeDisplayData(null, null);
        // This part is inactive most of the time, so its subscriptions are bound to the footer.
        Score.WhereNotNull().Subscribe(OnScore).AddTo(Owner.Parent!);
        _log.GetReactivePropertyOfHost().WhereNotNull().Subscribe(_battleLog.Add).AddTo(Owner.Parent!);
        _blindGauge.GetReactivePropertyOfHost().Subscribe(ShowBlind).AddTo(Owner.Parent!);
    }

    /// <summary>Starts a new battle with empty scores and an empty log.</summary>
    public void SetInitializeDisplayData(Sprite? myTeamLeader, Sprite? opponentTeamLeader)
    {
        // Stops a count left from the last battle, which would otherwise draw over the zeros.
        _counting?.Kill();
        _imageMyTeamLeaderFaceIcon.ShowOrHide(myTeamLeader);
        _imageOpponentTeamLeaderFaceIcon.ShowOrHide(opponentTeamLeader);
        SetScore(0, 0, 0);
        ShowBlind(false);
        // The zero score published above resets no display: its timestamp is never later than that
        // of _last, so OnScore drops it. The reset happens here, on each device that calls this
        // method.
        _last = NoScore;
        Draw(NoScore);
        _battleLog.Clear();
    }

    /// <summary>
    /// The timestamp has to rise from call to call, or OnScore ignores the score.
    /// </summary>
    public void SetScore(long timestamp, long myTeamScore, long opponentTeamScore) => Write(_score, new(timestamp, myTeamScore, opponentTeamScore));

    public void SetBattleLog(long timestamp, VodoFooterBattleLogType type, string who, string?[] args) =>
        Write(_log, new(timestamp, who, type, args));

    public void SetBlindGauge(bool isBlind) => Write(_blindGauge, isBlind);

    public async Task OnAttackPlayParticle()
    {
        // The pool is built at the first attack, so a battle without one costs no bubbles.
        if (_bubbles is null)
        {
            _bubbles = new(_bubbleEffectModel.Owner.Parent!, _bubbleEffectModel);
            _bubbles.Preload(PreloadCount);
        }
        // Overlapping attacks each rent a bubble, which goes back only when its effect has run.
        var bubble = _bubbles.Rent();
        await bubble.Effect.ShowFor(EffectPlayDuration, Lifetime);
        _bubbles.Return(bubble);
    }

    /// <summary>
    /// On a device that isn't the owner's this does nothing, so the setters may be called anywhere.
    /// </summary>
    private void Write<T>(SynchronizedValue<T> shared, T value)
    {
        if (_playerManager.IsOwner)
            shared.SetValue(value);
    }

    private void ShowBlind(bool isBlind)
    {
        // Set before ShowLead, which reads the cover's state from this object.
        _animatorBlindGauge.Active = isBlind;
        _textOpponentTeamScore.Owner.Active = !isBlind;
        ShowLead();
    }

    /// <summary>Marks the team that leads, unless the gauge is covered.</summary>
    private void ShowLead()
    {
        foreach (var mark in _animatorMyTeamWin)
            mark.Active = _lead > 0 && !_animatorBlindGauge.Active;
        foreach (var mark in _animatorMyTeamLose)
            mark.Active = _lead < 0 && !_animatorBlindGauge.Active;
    }

    private void OnScore(VodoFooterBattleScoreData score)
    {
        // Drops late arrivals and also a second score with the same timestamp.
        if (score.Timestamp <= _last.Timestamp)
            return;
        var before = _last;
        // Moves on even when only the timestamp is new, so that the next comparison is with the
        // latest arrival.
        _last = score;
        // The server repeats the score every second.
        if (before with { Timestamp = score.Timestamp } == score)
            return;
        // Brings the running count to its target, which is the very score from which the next one
        // starts.
        _counting?.Complete();
        _counting = Tween
            .Value(
                0,
                1,
                1,
                part =>
                    Draw(
                        new(0, Between(before.MyTeamScore, score.MyTeamScore, part), Between(before.OpponentTeamScore, score.OpponentTeamScore, part))
                    )
            )
            .Then(() => Draw(score))
            .BoundTo(Owner.Parent!);

        // The cast cuts off fractions: from 100 to 105 at 0.5 gives 102. A float also can't hold
        // every large difference exactly, so the tween ends by drawing the score itself.
        static long Between(long from, long to, float part) => from + (long)((to - from) * part);
    }

    private void Draw(VodoFooterBattleScoreData score)
    {
        _textMyTeamScore.Text = $"{score.MyTeamScore:N0}";
        _textOpponentTeamScore.Text = $"{score.OpponentTeamScore:N0}";
        var lead = Math.Sign(score.MyTeamScore - score.OpponentTeamScore);
        var width = score.MyTeamAdvantage * MaxGaugeWidth;
        // Draw runs at each step of a count, so the comparison with _lead limits the sound to the
        // step where the lead changes. A tie is silent, but taking the lead out of a tie is heard.
        if (lead != _lead && lead != 0 && _screenTransitionManager.CurrentScreenType.CurrentValue == ScreenType.Battle)
            _soundManager.PlayManagementSE(lead > 0 ? VodoSoundNames.SeScoreAdvance : VodoSoundNames.SeScoreBehind, canMultiplePlay: true);
        // Stored after the comparison above and before ShowLead, which reads it.
        _lead = lead;
        // Scores of 300 and 100 give widths of 600 and 200, with the centre mark at 600 - 400 =
        // 200; a tie puts it at 0.
        _rectMyTeamGauge.Rect.SizeDelta = _rectMyTeamGauge.Rect.SizeDelta with { X = width };
        _rectOpponentTeamGauge.Rect.SizeDelta = _rectOpponentTeamGauge.Rect.SizeDelta with { X = MaxGaugeWidth - width };
        _rectGaugeCenter.Rect.Position = _rectGaugeCenter.Rect.Position with { X = width - MaxGaugeWidth / 2 };
        ShowLead();
    }
}
