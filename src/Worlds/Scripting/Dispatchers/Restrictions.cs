namespace Tesmira.Worlds;

[Flags]
public enum WorldActionPlayerRole
{
    Owner = 1,
    CollabUser = 2,
    Visitor = 4,
    Anonymous = 8,
    OwnerOrCollabUser = Owner | CollabUser,
    AllMember = OwnerOrCollabUser | Visitor,
    All = AllMember | Anonymous,
}

/// <summary>How a player is related to this device.</summary>
[Flags]
public enum WorldActionPlayerAttr
{
    /// <summary>The owner's player, on a viewer's device.</summary>
    View = 1,

    /// <summary>This device's own player.</summary>
    Control = 2,
    Other = 4,
    ViewOrControl = View | Control,
    All = ViewOrControl | Other,
}

/// <summary>The players who can trigger a chain of actions on this device. By default, only the device's own player.</summary>
public sealed class WorldActionTriggerPlayerRestriction
{
    [Authored]
    public WorldActionPlayerAttr PlayerAttr { get; set; } = WorldActionPlayerAttr.Control;

    [Authored]
    public WorldActionPlayerRole PlayerRole { get; set; } = WorldActionPlayerRole.All;

    public bool IsAllowed(WorldPlayer? me, WorldPlayer target) => PlayerAttr.IsAllowed(me, target) && PlayerRole.IsAllowed(target);
}

public static class WorldActionPlayerExtensions
{
    extension(WorldPlayer? player)
    {
        /// <summary>Null for a player that is missing or destroyed.</summary>
        public WorldMatchMember? LiveMember => player != null ? player.Member : null;

        public WorldMemberRole Role =>
            player.LiveMember?.Role is { } role and >= WorldMatchMemberRole.Owner and <= WorldMatchMemberRole.Visitor
                ? (WorldMemberRole)role
                : WorldMemberRole.Viewer;
    }

    public static bool IsAllowed(this WorldActionPlayerRole allowRole, WorldPlayer? player)
    {
        var role = player.Role switch
        {
            WorldMemberRole.Owner => WorldActionPlayerRole.Owner,
            WorldMemberRole.CollabUser => WorldActionPlayerRole.CollabUser,
            WorldMemberRole.Visitor => WorldActionPlayerRole.Visitor,
            _ => WorldActionPlayerRole.Anonymous,
        };
        return (allowRole & role) != 0;
    }

    public static bool IsAllowed(this WorldActionPlayerAttr allowAttr, WorldPlayer? me, WorldPlayer target)
    {
        var attr =
            me != null ? (me == target ? WorldActionPlayerAttr.Control : WorldActionPlayerAttr.Other)
            : target.Member?.Role == WorldMatchMemberRole.Owner ? WorldActionPlayerAttr.View
            : WorldActionPlayerAttr.Other;
        return (allowAttr & attr) != 0;
    }
}
