namespace Tesmira.Fishing;

/// <summary>In low-load mode the game's camera leaves details out.</summary>
public sealed class LowLoadCamera : Component
{
    private const float LowDetail = 0.4f;

    protected override void OnUpdate() =>
        Owner.Require<Camera>().Detail = VodoUserConfig.Instance.LowLoadMode == LowLoadMode.LowLoadOn ? LowDetail : 1;
}
