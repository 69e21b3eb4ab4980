namespace Tesmira.Worlds;

/// <summary>How avatars move in a world: their gaits and their jumps.</summary>
public sealed class WorldAnimatorController : DataAsset
{
    /// <summary>In ascending order of threshold.</summary>
    [Authored]
    private List<WorldAnimationScaleSetting> _worldAnimationScaleSettings = [];

    [Authored]
    public WorldPhaseAnimation? JumpParameter { get; private set; }

    [Authored]
    public WorldPhaseAnimation? JumpRunParameter { get; private set; }

    public void SetWorldAnimationScaleSetting(IEnumerable<WorldAnimationScaleSetting> settings) => _worldAnimationScaleSettings = [.. settings];

    /// <summary>The last whose threshold is reached, else the first.</summary>
    public WorldAnimationScaleSetting? GetWorldAnimationParameter(float sqrMagnitude)
    {
        WorldAnimationScaleSetting? found = null;
        foreach (var setting in _worldAnimationScaleSettings)
            if (found is null || setting.SpeedThreshold <= sqrMagnitude)
                found = setting;
        return found;
    }
}

/// <summary>A gait, such as walking. The joystick's deflection picks the one that sets the speed, the body's speed the one to animate.</summary>
public sealed class WorldAnimationScaleSetting
{
    [Authored]
    public string AnimationName { get; set; } = "";

    [Authored]
    public AnimationParameter? AnimationParameter { get; set; }

    /// <summary>Compared with the square of the stick's deflection, and of the body's speed.</summary>
    [Authored]
    public float SpeedThreshold { get; set; } = 0.5f;

    [Authored]
    public float MoveSpeed { get; set; } = 1;

    [Authored]
    public float AnimationSpeed { get; set; } = 1;

    public static WorldAnimationScaleSetting GetDefaultSetting(AnimationParameter? parameter) =>
        new()
        {
            AnimationName = "Default",
            AnimationParameter = parameter,
            SpeedThreshold = 0.0001f,
        };
}

/// <summary>A motion in three phases, such as a jump.</summary>
public sealed class WorldPhaseAnimation : DataAsset
{
    [Authored]
    public AnimationParameter? EntryAnimation { get; private set; }

    [Authored]
    public AnimationParameter? LoopAnimation { get; private set; }

    [Authored]
    public AnimationParameter? ExitAnimation { get; private set; }
}
