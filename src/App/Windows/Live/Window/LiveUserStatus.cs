namespace Tesmira.Features;

/// <summary>A user's role in a live, or in the world that runs in it.</summary>
public enum LiveUserStatus
{
    Owner,
    CollabGuest,
    Visitor,
    Audience,
}
