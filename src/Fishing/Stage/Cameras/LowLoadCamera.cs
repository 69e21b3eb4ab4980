namespace Tesmira.Fishing;

/// <summary>In low-load mode the game's camera draws fewer pixels and details.</summary>
public sealed class LowLoadCamera : Component
{
    private const float LowDetail = 0.65f;

    [Inject]
    private readonly VodoUserConfig _config;

    protected override void OnUpdate() => Owner.Require<Camera>().Detail = _config.LowLoadMode == LowLoadMode.LowLoadOn ? LowDetail : 1;
}
