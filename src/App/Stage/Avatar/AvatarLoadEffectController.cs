/*
 * Creates the effect from its template when it is first shown, then switches that same instance on
 * and off.
 */
namespace Tesmira.Features;

/// <summary>Something to look at where an avatar will stand.</summary>
public sealed class AvatarLoadEffectController : Component
{
    [Authored]
    private readonly ObjectTemplate _loadEffect = null!;

    private SceneObject? _loadEffectInstance;

    public void SetVisible(bool value)
    {
        // Hiding an effect that was never shown creates nothing.
        if (_loadEffectInstance == null && value)
            _loadEffectInstance = _loadEffect.Create(Owner);
        if (_loadEffectInstance != null)
            _loadEffectInstance.Active = value;
    }
}
