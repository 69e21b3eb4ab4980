namespace Tesmira.Fishing;

public static class VodoCameraEffectUtility
{
    /// <summary>Blurs the scene behind an overlay, in place of the bloom. Whoever switches it on asks <see cref="VodoUserConfig.AllowsBlur"/>.</summary>
    public static void SetCameraEffect(bool isActive) => Activate(bloom: !isActive, bokeh: isActive);

    internal static void Activate(bool bloom, bool bokeh)
    {
        if (App.Scene.Get<MobilePostEffect>() is not { } effects)
            return;
        effects.Activate("Bloom", bloom);
        effects.Activate("Bokeh", bokeh);
    }
}
