namespace Tesmira.Features;

/// <summary>Leaves pieces on the stage where they appear, so that they follow neither the gift nor its wearer.</summary>
public sealed class DetachFromParentGift : GiftBehaviour
{
    [Authored]
    private readonly List<SceneObject> _pieces = [];

    protected override bool SetUp()
    {
        foreach (var piece in _pieces)
        {
            GiftCollisionHelper.ClearExcludeLayer(piece);
            piece.SetParent(Gift.AvatarStage, Keep.World);
        }
        return true;
    }
}

/// <summary>Holds particle systems still for a delay each, and steps them by hand from then on.</summary>
public sealed class DetachFromParentParticle : GiftBehaviour
{
    [Authored]
    private readonly List<ParticleSetting> _particles = [];

    private float _time;

    protected override void OnUpdate()
    {
        foreach (var setting in _particles)
            if (setting.ParticleObject != null)
                setting.ParticleObject.Pause(children: false);
    }

    protected override void OnLate()
    {
        foreach (var setting in _particles)
            if (setting.ParticleObject != null && setting.DelayTime <= _time)
                setting.ParticleObject.Step(App.Time.Delta);
        _time += App.Time.Delta;
    }

    public sealed class ParticleSetting
    {
        [Authored]
        public float DelayTime { get; set; }

        [Authored]
        public ParticleSystem ParticleObject { get; set; }
    }
}
