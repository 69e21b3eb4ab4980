namespace Tesmira.Fishing;

/// <summary>
/// What exists only while the harbour is shown. The screens over it ask when they need it, because those that a viewer shares with the owner may open
/// before the viewer's harbour has loaded.
/// </summary>
public sealed class MarinaScene
{
    public MarinaTimelineParents? Timelines { get; set; }
    public ParticleSystem? MedalShower => Timelines == null ? null : Timelines.MedalShower;
}
