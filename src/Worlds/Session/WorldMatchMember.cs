namespace Tesmira.Worlds;

public enum WorldMatchMemberRole
{
    Owner = 1,
    CollabUser = 2,
    Visitor = 3,
}

/// <summary>A user with an avatar in the world. Viewers aren't members.</summary>
public sealed record WorldMatchMember(string PumloId, int MemberId, WorldMatchMemberRole Role)
{
    /// <summary>The sender id of users who ask to join, and the owner id of components that nobody owns.</summary>
    public const int InvalidMemberId = 0;

    /// <summary>The id for data that belongs to the world itself, and for senders who aren't members.</summary>
    public const int SystemMemberId = -1;

    public WorldMatchMember ChangeRole(WorldMatchMemberRole role) => this with { Role = role };
}

/// <summary>The members for whom something in the scene is meant.</summary>
public enum ActiveTarget
{
    All,
    Owner,
    OwnerOrCollabUser,
    Visitor,
}

public static class ActiveTargetExtensions
{
    public static bool IsActiveTarget(this ActiveTarget activeTarget, WorldMatchMemberRole role) =>
        activeTarget switch
        {
            ActiveTarget.All => true,
            ActiveTarget.Owner => role == WorldMatchMemberRole.Owner,
            ActiveTarget.OwnerOrCollabUser => role is WorldMatchMemberRole.Owner or WorldMatchMemberRole.CollabUser,
            ActiveTarget.Visitor => role == WorldMatchMemberRole.Visitor,
            _ => false,
        };
}
