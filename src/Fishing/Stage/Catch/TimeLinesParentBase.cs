/*
 * On start, subscribes to the audio markers of the timelines below its owner, and plays their
 * clips as sound effects through one shared AudioSource.
 */
namespace Tesmira.Fishing;

/// <summary>Holds timelines, and plays their sounds at the game's volume.</summary>
public abstract class TimeLinesParentBase : Component
{
    [Inject]
    private readonly SoundManager _soundManager;

    protected override void OnStart()
    {
        var source = Owner.Get<AudioSource>() ?? Owner.Add<AudioSource>();
        // Inactive players are included because a timeline may be inactive until it plays.
        foreach (var player in Owner.GetAllBelow<TimelinePlayer>(inactiveToo: true))
            player.Passed.OfType<TimelineMarker, AudioMarker>().Subscribe(marker => Play(marker, source)).AddTo(this);
    }

    private void Play(AudioMarker marker, AudioSource source)
    {
        foreach (var clip in marker.Clips)
            _soundManager.PlaySE(clip, source);
    }
}
