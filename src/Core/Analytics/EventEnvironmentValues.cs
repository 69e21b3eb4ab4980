/*
 * Names the context entries that events read, and derives the on-air state and user roles from
 * them. The definitions hold no values: each is a key that is looked up in the MetricsContext
 * passed in when an event is logged. The computed ones chain Select and CombineLatest over these
 * keys, so they follow the current context without being written themselves.
 */
using static Tesmira.Core.EventEnvironmentValues;

namespace Tesmira.Core;

/// <summary>Values that several events include. Features write them to the <see cref="MetricsContext"/>.</summary>
public static class EventEnvironmentValues
{
    public static readonly MetricsValueDefinition<int> MediaId = new("media_id");
    public static readonly MetricsValueDefinition<bool> IsHost = new("is_host");
    public static readonly MetricsValueDefinition<bool> IsCollabGuest = new("is_collab_guest");
    public static readonly MetricsValueDefinition<int> PlayingGameId = new("playing_game_id");
    public static readonly MetricsValueDefinition<int> ViewerCount = new("viewer_count");
    public static readonly MetricsValueDefinition<string> FaceTrackingType = new("face_tracking_type");
    public static readonly MetricsValueDefinition<string> ServiceName = new("service_name");
    public static readonly MetricsValueDefinition<string> GraphicQuality = new("graphic_quality");
    public static readonly MetricsValueDefinition<int> TargetFrameRate = new("target_frame_rate");
    public static readonly MetricsValueDefinition<string> StreamingLocation = new("streaming_location");
    public static readonly MetricsValueDefinition<string> CommentOn = new("on");
    public static readonly MetricsValueDefinition<int> WorldUsersAmount = new("world_users_amount");
    public static readonly MetricsValueDefinition<bool> IsWorldMatchStarted = new("world_is_match_started");
    public static readonly MetricsValueDefinition<bool> IsWorldOwner = new("world_is_owner");
    public static readonly MetricsValueDefinition<bool> IsWorldCollabUser = new("world_is_collab_user");
    public static readonly MetricsValueDefinition<bool> IsWorldVisitor = new("world_is_visitor");
    /// <summary>
    /// The context holds a function under this key, not a number; it is called at each read, and
    /// the value is 0 if none was written.
    /// </summary>
    public static readonly FuncMetricsEventValueDefinition<float> AmountMoved = new("walk_distance");
}

/// <summary>Values that follow from <see cref="EventEnvironmentValues"/>.</summary>
public static class EventComputedValues
{
    /// <summary>
    /// Static fields are initialized in textual order, so this must stay above MediaUserType, which
    /// takes it as input. A media id never written reads as 0, hence off air.
    /// </summary>
    public static readonly IEventValueDefinition<bool> IsOnAir = MediaId.Select(static id => id > 0);

    /// <summary>
    /// The first match wins: on air with both flags set gives "streamer". Off air gives empty text,
    /// which NotNullOrEmpty turns into a missing value.
    /// </summary>
    public static readonly IEventValueDefinition<string> MediaUserType = IsOnAir.CombineLatest(
        IsHost,
        IsCollabGuest,
        static (isOnAir, isHost, isGuest) =>
            !isOnAir ? ""
            : isHost ? "streamer"
            : isGuest ? "collab_guest"
            : "viewer"
    );

    /// <summary>
    /// With a match started and no flag set, the role is "viewer"; an owner who is also a visitor
    /// counts as "host".
    /// </summary>
    public static readonly IEventValueDefinition<string> MyWorldRole = IsWorldMatchStarted.CombineLatest(
        IsWorldOwner,
        IsWorldCollabUser,
        IsWorldVisitor,
        static (isStarted, isOwner, isGuest, isVisitor) =>
            !isStarted ? ""
            : isOwner ? "host"
            : isGuest ? "guest"
            : isVisitor ? "visitor"
            : "viewer"
    );
}
