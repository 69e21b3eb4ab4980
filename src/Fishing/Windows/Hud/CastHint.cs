namespace Tesmira.Fishing;

/// <summary>
/// Tells the player to cast, or to wait for a bite, and a new guest how long they only watch. Until a player's first cast of a trip, a finger also
/// shows how. Everything else is told by the signs on the water.
/// </summary>
public sealed class CastHint : Component
{
    /// <summary>In a narrow window it lies at the hull during a battle: the players' slots and a hint about the fish take its place.</summary>
    private const float BattleOffset = 143;

    private const string CastLabel = "play_hint_cast";

    /// <summary>Above the hint is the boat then.</summary>
    private const float FingerBelowHint = -94;

    [Inject]
    private readonly FishingPresenter _fishingPresenter;

    [Inject]
    private readonly CutSceneController _cutSceneController;

    [Inject]
    private readonly PlayerManager _playerManager;

    [Inject]
    private readonly StageObjects _stage;

    [Inject]
    private readonly VodoFooter _footer;

    [Authored]
    private readonly SceneObject _hint;

    [Authored]
    private readonly GameLocalizeText _hintText;

    [Authored]
    private readonly SceneObject _finger;

    private string? _label;
    private bool _hasCast;

    /// <summary>Whether the card of another's catch lies at the hull.</summary>
    private bool IsHullCovered => _fishingPresenter.IsTeamBattleMode && _stage.CollaboFishResults.Exists(static board => board.Owner.Active);

    protected override void OnStart()
    {
        _fishingPresenter.OnOwnCast.Where(static step => step == OwnCastStep.Cast).Subscribe(_ => _hasCast = true).AddTo(this);
        if (!_fishingPresenter.IsTeamBattleMode)
            return;
        var hintPosition = _hint.Rect.Position;
        var fingerPosition = _finger.Rect.Position;
        App.Frame.Watch(static () => ModalBG.IsBesideScene)
            .Subscribe(isBeside =>
            {
                _hint.Require<OffFloats>().MoveTo(isBeside ? hintPosition : hintPosition + new Vector2(0, BattleOffset));
                _finger.Rect.Position = isBeside ? fingerPosition : new(0, FingerBelowHint);
            })
            .AddTo(this);
    }

    protected override void OnUpdate()
    {
        var label = _fishingPresenter.FishermanOf(_fishingPresenter.GetPumloId()) switch
        {
            _ when _cutSceneController.IsWaterCovered || IsHullCovered || _footer.IsBoostFlying => null,
            _ when _playerManager.IsWaitingForBoat => "play_hint_next_trip",
            _ when _fishingPresenter.Celebrant is not null => "play_hint_celebrating",
            { IsReadyToCast: true } => CastLabel,
            { IsInWater: true, BiteFishId: 0 } => "play_hint_wait",
            _ => null,
        };
        if (label == _label)
            return;
        _label = label;
        _hint.Active = label is not null;
        _finger.Active = label == CastLabel && !_hasCast && _playerManager.IsPlayer;
        if (label is null)
            return;
        _hintText.UpdateLabel(label);
        _hintText.SetFormattedText(_playerManager.GetNickName(_fishingPresenter.Celebrant ?? _playerManager.GetHostVodoPumloId()));
    }
}
