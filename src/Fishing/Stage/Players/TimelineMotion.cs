namespace Tesmira.Fishing;

/// <summary>Lets a timeline's avatar track play a motion by name, so that one track serves both bodies.</summary>
public sealed class TimelineMotion : Component
{
    /// <summary>Ends with the game, which the character outlives.</summary>
    public VodoAvatarController? Avatars { get; set; }
    public string PumloId { get; set; } = "";

    [ClipEvent]
    public void PlayMotion(string name)
    {
        if (Avatars != null)
            Avatars.PlayAnimation(PumloId, name, forcePlay: true, isShare: false);
    }
}
