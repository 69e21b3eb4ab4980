namespace Tesmira.Fishing;

/// <summary>Keeps a status view over every fish in the water. Updates for a fish without one are ignored.</summary>
public sealed class FishStatusUIGroupView : Component
{
    /// <summary>What a fish's hit points and its time take.</summary>
    private static readonly Vector2 ViewSize = new(84, 38);

    [Inject]
    private readonly Camera _camera;

    [Authored]
    private readonly FishStatusUIView _fishStatus;
    private readonly Dictionary<int, FishStatusUIView> _views = [];
    private readonly List<Vector2> _taken = [];

    /// <summary>Runs after each view has followed its fish.</summary>
    protected override int LateOrder => 61;

    public void CreateUI(FishInfo fishInfo, FishShadowModel shadow, string monitorPumloId, string ownPumloId)
    {
        DestroyUI(fishInfo.FishShadowId);
        var view = _fishStatus.Copy(Owner);
        _views[fishInfo.FishShadowId] = view;
        view.Initialize(_camera, fishInfo, shadow, monitorPumloId, ownPumloId);
    }

    public void DestroyUI(int fishId)
    {
        if (_views.Remove(fishId, out var view))
            view.Owner.Destroy();
    }

    public void OnDamage(int fishId, long damageAmount, long currentHp, long maxHp, string? pumloId) =>
        _views.GetValueOrDefault(fishId)?.OnDamage(damageAmount, currentHp, maxHp, pumloId).Forget();

    public void OnFishHit(FishHit fishHit)
    {
        if (fishHit.Success)
            _views.GetValueOrDefault(fishHit.FishShadowId)?.OnFishHit(fishHit);
    }

    public void OnFightEnd(int fishId) => _views.GetValueOrDefault(fishId)?.OnEndFight();

    public void DisplayHeart(string? attribute, string pumloId)
    {
        foreach (var view in _views.Values)
            view.DisplayHeart(attribute, pumloId).Forget();
    }

    /// <summary>Where fish are close together, the views of the later ones stand above those of the earlier ones.</summary>
    protected override void OnLate()
    {
        _taken.Clear();
        foreach (var (_, view) in _views)
        {
            if (!view.ShowsHitPoints)
                continue;
            var place = view.Owner.Rect.Position;
            for (var i = 0; i < _taken.Count; i++)
                if (MathF.Abs(place.X - _taken[i].X) < ViewSize.X && MathF.Abs(place.Y - _taken[i].Y) < ViewSize.Y)
                {
                    place.Y = _taken[i].Y + ViewSize.Y + 1;
                    i = -1; // the new place may be taken, too
                }
            view.Owner.Rect.Position = place;
            _taken.Add(place);
        }
    }
}

/// <summary>A fish's hit points, the time left to fight it, the damage it takes, and its heart for a player with the same attribute.</summary>
[Needs(typeof(DamageUIObjectPoolProvider))]
public sealed class FishStatusUIView : Component
{
    private const float GreenGaugeMoveDuration = 0.3f;
    private const float RedGaugeMoveDuration = 0.5f;
    private const float DelayBeforeDisplayHeart = 0.5f;
    private const float HeartObjDisplayDuration = 1;
    private const float OthersHeartScale = 0.8f;
    private const float TwoSecondsBeforeFightEnd = 2;
    private const float LeaveLittleGaugeX = -255;
    private const float DamageTextDisplayDuration = 1.5f;
    private const float OthersDamageTextScale = 0.7f;

    [Authored]
    private readonly SceneObject _hpGauge;

    [Authored]
    private readonly SceneObject _redGauge;

    [Authored]
    private readonly SceneObject _greenGauge;

    [Authored]
    private readonly TextGraphic _fightTimer;

    [Authored]
    private readonly Vector2 _offsetPosition = new(0, 150);

    [Authored]
    private readonly List<SceneObject> _damageTextTransforms = [];
    private Camera? _camera;
    private SceneObject? _targetFishShadow;
    private SceneObject? _heart;
    private (string Monitor, string Own) _pumloIds;
    private string? _attribute;
    private bool _isFight;
    private float _maxFightTime;
    private float _currentFightTime;
    private int _damageInvokeCount;

    public bool ShowsHitPoints => _hpGauge.Active;

    /// <summary>Runs after the cameras are placed.</summary>
    protected override int LateOrder => 60;

    /// <summary>The X position of a bar that is full at 0. A living fish keeps a sliver of it.</summary>
    public static float ModifiedGaugeX(long currentHp, long maxHp, float width) =>
        currentHp <= 0 ? -width : Math.Max(LeaveLittleGaugeX, width * ((float)currentHp / maxHp - 1));

    public void Initialize(Camera? vodoCamera, FishInfo fishInfo, FishShadowModel shadow, string monitorPumloId, string ownPumloId)
    {
        var battle = fishInfo.TeamBattleFishInfo ?? new();
        _camera = vodoCamera;
        _targetFishShadow = shadow.Owner;
        _heart = shadow.AffinityEfx;
        _attribute = battle.Attribute;
        _pumloIds = (monitorPumloId, ownPumloId);
        Owner.Active = true;
        _hpGauge.Active = battle.Hp != battle.MaxHp;
        if (!_hpGauge.Active)
            return;
        var position = PositionFor(battle.Hp, battle.MaxHp);
        _greenGauge.Rect.Position = position;
        _redGauge.Rect.Position = position;
    }

    public void OnFishHit(FishHit fishHit)
    {
        _hpGauge.Active = true;
        _isFight = true;
        _maxFightTime = fishHit.FightMaxDuration / 1000;
        _currentFightTime = fishHit.FightRemainTime / 1000;
    }

    public void OnEndFight()
    {
        _isFight = false;
        _hpGauge.Active = false;
    }

    /// <summary>The red bar trails the green one, and shows what was lost.</summary>
    public async Task OnDamage(long damageAmount, long currentHp, long maxHp, string? pumloId)
    {
        SetDamagePointText(-damageAmount, pumloId).Forget();
        var position = PositionFor(currentHp, maxHp);
        await _greenGauge.Rect.MoveTo(position, GreenGaugeMoveDuration).BoundTo(this).Finished(Lifetime);
        _redGauge.Rect.MoveTo(position, RedGaugeMoveDuration).BoundTo(this);
    }

    public async Task DisplayHeart(string? playerAttribute, string pumloId)
    {
        if (playerAttribute != _attribute || _heart == null)
            return;
        await App.Frame.Delay(DelayBeforeDisplayHeart, Lifetime);
        _heart.LocalScale = new(pumloId == _pumloIds.Monitor ? 1 : OthersHeartScale);
        await _heart.ShowFor(HeartObjDisplayDuration, Lifetime);
    }

    protected override void OnLate()
    {
        // After the fight the last damage stays in view, and the shadow leaves the water.
        if (ShowsHitPoints && _camera != null && _targetFishShadow != null)
            FollowFish(_camera.ToScreen(_targetFishShadow.Position));
        if (_isFight)
        {
            _currentFightTime -= App.Time.Delta;
            _isFight = _currentFightTime > 0;
        }
        _fightTimer.Owner.Active = _isFight;
        if (!_isFight)
            return;
        _fightTimer.Text = $"Time:{_currentFightTime:F2}";
        _fightTimer.Color =
            _currentFightTime > _maxFightTime ? new(0, 1, 0, 1)
            : _currentFightTime > TwoSecondsBeforeFightEnd ? Color.White
            : new(1, 0, 0, 1);
    }

    /// <summary>Hides the heart, because it belongs to the shadow, which is reused.</summary>
    protected override void OnDestroy()
    {
        if (_heart != null)
            _heart.Active = false;
    }

    /// <summary>Stays above the players' slots, which it would cover.</summary>
    private void FollowFish(Vector3 screenPoint)
    {
        var space = Owner.Parent!.Rect;
        var position = space.FromScreen(new(screenPoint.X, screenPoint.Y)) + _offsetPosition;
        Owner.Rect.Position = position with { Y = Math.Max(position.Y, space.Area.Min.Y) };
    }

    private Vector2 PositionFor(long hp, long maxHp) => _greenGauge.Rect.Position with { X = ModifiedGaugeX(hp, maxHp, _greenGauge.Rect.Area.Width) };

    private async Task SetDamagePointText(long damageAmount, string? pumloId)
    {
        var pool = Owner.Require<DamageUIObjectPoolProvider>().GetObjectPool();
        var damageText = pool.Rent();
        damageText.Owner.Rect.Position = _damageTextTransforms[_damageInvokeCount % _damageTextTransforms.Count].Rect.Position;
        _damageInvokeCount++;
        damageText.Pop(damageAmount, pumloId == _pumloIds.Own ? 1 : OthersDamageTextScale);
        await App.Frame.Delay(DamageTextDisplayDuration, Lifetime);
        pool.Return(damageText);
    }
}
