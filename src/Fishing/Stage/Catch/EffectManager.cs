namespace Tesmira.Fishing;

/// <summary>Plays splashes, caution signs and coins.</summary>
public sealed class EffectManager(VodoResourceManager resourceManager, SoundManager soundManager) : IDisposable
{
    private const string BiteCaution = "test_vodo_bitecaution_01";
    private const float SlideSpeed = 10;

    /// <summary>The width of the buttons at the left edge, as a share of the screen's height.</summary>
    private const float LeftButtons = 0.12f;

    private static readonly string[] Signs = [EffectName.GetEffect, EffectName.HitEffect, EffectName.MissEffect, EffectName.PullEffect];

    private readonly CancellationTokenSource _cts = new();
    private readonly Dictionary<string, ObjectTemplate> _templates = [];
    private readonly Dictionary<(string Name, string? User), SceneObject> _instances = [];

    public Camera? VodoCamera { get; set; }

    /// <summary>Whether a word stands over the water.</summary>
    public bool IsSignShown => _instances.Any(static effect => Signs.Contains(effect.Key.Name) && effect.Value is { Alive: true, Active: true });

    /// <summary>The repeated splash of a fighting fish, and the one when it is landed.</summary>
    public static (string Loop, string Up) GetSplashEffectNamesByFishSize(FishInfo.FishSizeType fishSize) =>
        fishSize switch
        {
            FishInfo.FishSizeType.Large => (EffectName.FishingSplashBig, EffectName.FishingSplashUpBig),
            FishInfo.FishSizeType.Huge => (EffectName.FishingSplashSuper, EffectName.FishingSplashUpSuper),
            _ => (EffectName.FishingSplashSmall, EffectName.FishingSplashUpSmall),
        };

    public Task Setup() =>
        ResourceLoad(
            EffectName.GetEffect,
            EffectName.HitEffect,
            EffectName.MissEffect,
            EffectName.PullEffect,
            EffectName.FishingTarget,
            EffectName.FishingSplashSmall,
            EffectName.FishingSplashBig,
            EffectName.FishingSplashSuper,
            EffectName.FishingSplashUpSmall,
            EffectName.FishingSplashUpBig,
            EffectName.BuoySplashSmall,
            EffectName.FisihngSplashPreCatchUp
        );

    public async Task ResourceLoad(params string[] effectNames)
    {
        foreach (var name in effectNames.Where(name => !_templates.ContainsKey(name)))
            if (await resourceManager.LoadAssets<ObjectTemplate>($"Prefabs/Effect/{name}.prefab", _cts.Token) is { } template)
                _templates[name] = template;
    }

    /// <summary>Creates an inactive effect that belongs to the caller alone.</summary>
    public async Task<SceneObject> CreateEffect(string effectName, SceneObject target, bool isAttachAutoDisable)
    {
        await ResourceLoad(effectName);
        target.Lifetime.ThrowIfCancellationRequested();
        return Make(effectName, target, isAttachAutoDisable);
    }

    /// <summary>Restarts a loaded effect. Each user has their own copy of it, so that two fights can splash at the same time.</summary>
    public SceneObject PlayEffect(
        string effectName,
        SceneObject parent,
        Vector3 position = default,
        bool isLocal = true,
        bool isAutoDisable = false,
        string? user = null
    )
    {
        if (_instances.GetValueOrDefault((effectName, user)) is not { Alive: true } effect)
        {
            effect = Make(effectName, parent, isAutoDisable);
            _instances[(effectName, user)] = effect;
        }
        effect.SetParent(parent, Keep.Local);
        effect.LocalPosition = isLocal ? position : Vector3.Transform(position, parent.WorldToLocal);
        effect.Restart();
        return effect;
    }

    /// <summary>Shows a user's caution sign. If it must stay on the screen, it faces the camera and keeps off the sides, also when the camera moves.</summary>
    public async Task PlayCautionEffect(Vector3 initPosition, string effectName, string targetUser, bool inScreen)
    {
        if (!_templates.ContainsKey(effectName))
            return;
        var sign = PlayEffect(effectName, resourceManager.InternalParentObject!, initPosition, isLocal: false, user: targetUser);
        // "LB" and "RB" mark the left and the right edge of a sign.
        if (!inScreen || VodoCamera == null || sign.Find("LB") is not { } left || sign.Find("RB") is not { } right)
            return;
        var camera = VodoCamera;
        while (sign is { Alive: true, Active: true })
        {
            sign.LookAt(camera.Owner.Position);
            KeepInView(sign, left, right, camera);
            await App.Frame.Next(_cts.Token);
        }
    }

    public void EndCautionEffect(string effectName, string? targetUser)
    {
        if (_instances.GetValueOrDefault((effectName, targetUser)) is { Alive: true } sign)
            sign.Active = false;
    }

    public void StopCautionEffect(string effectName, float stopTime, string targetUser)
    {
        if (stopTime > 0)
            EndLater().Forget();
        else
            EndCautionEffect(effectName, targetUser);

        async Task EndLater()
        {
            await App.Frame.Delay(stopTime, _cts.Token);
            EndCautionEffect(effectName, targetUser);
        }
    }

    /// <summary>Does nothing unless somebody has loaded that sign.</summary>
    public void PlayBiteCaution(Vector3 initPosition)
    {
        if (!_templates.ContainsKey(BiteCaution) || VodoCamera == null)
            return;
        var sign = PlayEffect(BiteCaution, resourceManager.InternalParentObject!, initPosition + Vector3.UnitY, isLocal: false);
        sign.Rotation = Rotations.Look(initPosition - VodoCamera.Owner.Position, Vector3.UnitY);
        soundManager.PlaySE(VodoSoundNames.SeFishPull01);
    }

    public void EndBiteCaution() => EndCautionEffect(BiteCaution, null);

    /// <summary>Coins pour for one to three seconds, by the fish's size, and jingle for twice as long.</summary>
    public async Task StartCoinEffect(ParticleSystem targetParticle, int coinNum, FishInfo.FishSizeType fishSizeType, CancellationToken token)
    {
        var seconds = Math.Max(1, fishSizeType - FishInfo.FishSizeType.Small);
        targetParticle.MaxParticles = coinNum;
        targetParticle.Owner.Active = true;
        targetParticle.Play();
        Observable
            .Timer(TimeSpan.FromSeconds(1), TimeSpan.FromSeconds(0.2))
            .Take(seconds * 10)
            .TakeUntil(token)
            .Subscribe(_ => soundManager.PlaySE(VodoSoundNames.SeResultMedal02))
            .AddTo(targetParticle);
        await App.Frame.Delay(seconds, targetParticle.Lifetime);
        targetParticle.Stop();
    }

    public void Dispose() => _cts.Cancel();

    /// <summary>Near the camera, a sign can be wider than a narrow window. Then it shrinks.</summary>
    private static void KeepInView(SceneObject sign, SceneObject left, SceneObject right, Camera camera)
    {
        var leftEdge = LeftButtons * camera.PixelSize.Y;
        var rightEdge = camera.PixelSize.X;
        var fullWidth = (camera.ToScreen(right.Position).X - camera.ToScreen(left.Position).X) / sign.LocalScale.X;
        sign.LocalScale = new Vector3(Math.Min(1, (rightEdge - leftEdge) / fullWidth));
        var from = camera.ToScreen(left.Position).X;
        var to = camera.ToScreen(right.Position).X;
        var metresPerPixel = Vector3.Distance(left.Position, right.Position) / (to - from);
        var beyond = to > rightEdge ? to - rightEdge : Math.Min(0, from - leftEdge);
        var step = SlideSpeed * App.Time.Delta;
        sign.Position += sign.Right * Math.Clamp(beyond * metresPerPixel, -step, step);
    }

    private SceneObject Make(string name, SceneObject parent, bool isAutoDisable)
    {
        // An effect whose template hasn't loaded is an empty object, so that nobody is kept from fishing.
        var effect = _templates.GetValueOrDefault(name)?.Create(parent) ?? new SceneObject(name, parent);
        effect.Active = false;
        // Its letters are painted as sharp as this camera sees them.
        foreach (var canvas in effect.GetAllBelow<Canvas>())
            canvas.Camera = VodoCamera;
        if (isAutoDisable)
            effect.Get<ParticleSystem>()?.DeactivateAtEnd = true;
        return effect;
    }

    public static class EffectName
    {
        public const string GetEffect = "ef_anmUI_Get_3D";
        public const string HitEffect = "ef_anmUI_Hit_3D";
        public const string MissEffect = "ef_anmUI_Miss_3D";
        public const string PullEffect = "ef_anmUI_Pull_3D";
        public const string FishingTarget = "ef_Fishing_Target_marker_01";
        public const string FishingSplashSmall = "ef_Fishing_splash_loop_Lv123";
        public const string FishingSplashBig = "ef_Fishing_splash_loop_Lv4";
        public const string FishingSplashSuper = "ef_Fishing_splash_loop_Lv5";
        public const string FishingSplashUpSmall = "ef_Fishing_splash_up_Lv123";
        public const string FishingSplashUpBig = "ef_Fishing_splash_up_Lv4";
        public const string FishingSplashUpSuper = FishingSplashUpBig;
        public const string CoinGetNormal = "ef_ceremony_Medal_Splash_IN_Normal";
        public const string CoinGetBig = "ef_ceremony_Medal_Splash_IN_Big";
        public const string CoinGetSuper = "ef_ceremony_Medal_Super";
        public const string BuoySplashSmall = "ef_float_splash_S";
        public const string FisihngSplashPreCatchUp = "ef_splash_vortex_L";
    }
}
