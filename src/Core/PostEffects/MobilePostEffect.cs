/*
 * Runs a list of blur effects on the camera of the same object. The list begins with the authored
 * effects, can grow at any time through Add, and is sorted and set up in OnStart. OnLate then
 * updates the effects in list order, which is the order in which their commands are attached to
 * the camera.
 */
namespace Tesmira.Core;

/// <summary>The post effects of a game's camera, switched by name. None of them is drawn at low quality.</summary>
[Needs(typeof(Camera))]
public sealed class MobilePostEffect : Component
{
    [Authored]
    private readonly BloomImpl? _bloom;

    [Authored]
    private readonly BokehImpl? _bokeh;

    [Inject]
    private readonly IScreenController? _screenController;

    /// <summary>
    /// Null until PostEffects is first read, which may happen before OnStart, for example through
    /// AddBloom.
    /// </summary>
    private List<BlurEffect>? _effects;
    private bool _started;

    /// <summary>
    /// OfType drops nulls, so an effect that wasn't authored leaves no gap in the list.
    /// </summary>
    public List<BlurEffect> PostEffects => _effects ??= [.. new BlurEffect?[] { _bloom, _bokeh }.OfType<BlurEffect>()];

    /// <summary>Does nothing when no effect has the name.</summary>
    public void Activate(string postEffectName, bool active) => GetTargetPostEffect(postEffectName)?.Active = active;

    public BlurEffect? GetTargetPostEffect(string postEffectName) => PostEffects.Find(effect => effect.Name == postEffectName);

    public void AddBloom() => Add(new BloomImpl());

    public void AddBokeh() => Add(new BokehImpl());

    protected override void OnStart()
    {
        // Bloom with priority 5 comes before bokeh with 10, and effects of equal priority keep the
        // order in which they were added. This makes a new list, so one obtained earlier from
        // PostEffects is no longer the one in use.
        _effects = [.. PostEffects.OrderBy(effect => effect.Priority)];
        foreach (var effect in _effects)
        {
            effect.Camera = Owner.Require<Camera>();
            effect.Start();
        }
        _started = true;
    }

    protected override void OnLate()
    {
        var isLow = _screenController?.CurrentGraphicQuality.CurrentValue == GraphicQuality.Low;
        foreach (var effect in PostEffects)
            if (isLow)
                effect.Detach();
            else
                effect.Update();
    }

    protected override void OnDisable() => PostEffects.ForEach(static effect => effect.Detach());

    private void Add(BlurEffect effect)
    {
        PostEffects.Add(effect);
        // Before the start, OnStart will pick the effect up anyway. Afterwards it has to run
        // again, to sort the effect in and give it a camera and a material.
        if (_started)
            OnStart();
    }
}
