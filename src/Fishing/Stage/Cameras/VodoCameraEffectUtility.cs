namespace Tesmira.Fishing;

public static class VodoCameraEffectUtility
{
    /// <summary>Blurs the scene behind an overlay, in place of the bloom. Low-load mode never blurs.</summary>
    public static void SetCameraEffect(bool isActive)
    {
        var isBlurred = isActive && VodoUserConfig.Instance.LowLoadMode != LowLoadMode.LowLoadOn;
        Activate(bloom: !isBlurred, bokeh: isBlurred);
    }

    internal static void Activate(bool bloom, bool bokeh)
    {
        if (App.Scene.Get<MobilePostEffect>() is not { } effects)
            return;
        effects.Activate("Bloom", bloom);
        effects.Activate("Bokeh", bokeh);
    }
}
