namespace Tesmira.Fishing;

/// <summary>Lets a timeline's avatar track play a motion by name, so that one track serves both bodies.</summary>
public sealed class TimelineMotion : Component
{
    public string PumloId { get; set; } = "";

    [ClipEvent]
    public void PlayMotion(string name) => VodoAvatarController.Instance?.PlayAnimation(PumloId, name, forcePlay: true, isShare: false);
}
