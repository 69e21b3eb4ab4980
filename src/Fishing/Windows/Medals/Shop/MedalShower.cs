namespace Tesmira.Fishing;

/// <summary>The medals that rain over the harbour or the boat when a screen hands some out.</summary>
public sealed class MedalShower(ScreenTransitionManager screens, StageObjects stage, MarinaScene marina)
{
    /// <param name="onStage">Which of the stage's effects it is; the harbour has one for all.</param>
    public void Play(Func<StageObjects, ParticleSystem> onStage)
    {
        var effect = screens.CurrentScreenType.CurrentValue switch
        {
            ScreenType.Marina => marina.MedalShower,
            ScreenType.Location => onStage(stage),
            _ => null,
        };
        if (effect == null)
            return;
        effect.Owner.Restart();
        effect.Play();
    }
}
