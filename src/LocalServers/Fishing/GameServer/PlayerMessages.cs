/*
 * Turns each keyed JSON message of one player into a call on the match. Deliver picks the call by
 * its key, and Read gives the value a typed shape or throws before the match is touched; a key
 * without a case does nothing. Casts and reels take a longer path through Relay, which checks
 * sender, command and distance, has the match broadcast a rebuilt action, and for a cast then
 * moves the float. No state is kept here, and the rules of the game are left to the match.
 */
using System.Numerics;
using System.Text.Json;

namespace Tesmira.LocalServers;

/// <summary>Applies a player's messages to the match. The player is known from the token; a message in another player's name is dropped.</summary>
internal static class PlayerMessages
{
    private const int CastCommand = 1;
    private const int ReelCommand = 2;

    /// <summary>No float flies further, in metres.</summary>
    private const float MaxCastDistance = 200;

    /// <exception cref="JsonException">The value does not fit the key.</exception>
    public static void Deliver(FishingMatch match, Seat seat, string key, JsonElement value)
    {
        switch (key)
        {
            case "fish_pick":
                match.Pick(seat, Read<ShadowRequest>(value).FishShadowId);
                break;
            case "fish_hit":
                var hit = Read<ShadowRequest>(value);
                match.Hit(seat, hit.FishShadowId, hit.BetId);
                break;
            case "fish_catch":
                match.Catch(seat, Read<ShadowRequest>(value).FishShadowId);
                break;
            case "team_battle_fish_damage":
                var attack = Read<AttackRequest>(value);
                match.Attack(seat, attack.FishShadowId, attack.Damage);
                break;
            case "fish_check_list":
                match.ShowFish(seat, Read<KnownShadows>(value).FishShadowIdList);
                break;
            case "event_pop":
                match.Acknowledge(seat, Read<EventRequest>(value).EventId);
                break;
            case "custom_property":
                Relay(match, seat, Read<CustomProperty>(value));
                break;
            case "boss_gauge_update":
                match.PushGauge(seat);
                break;
            // The guard reads the value, so null or a non-string throws, while another player's id
            // matches no case and is dropped.
            case "collab_bonus_update" when Read<string>(value) == seat.Id:
                match.UseCollabBonus(seat);
                break;
            case "match_result":
                match.Finish(seat);
                break;
        }
    }

    /// <summary>Rebuilds the action from the fields that were read, so that others get nothing that they can't read.</summary>
    private static void Relay(FishingMatch match, Seat seat, CustomProperty property)
    {
        if (property.UserId != seat.Id || property.CommandId is not (CastCommand or ReelCommand))
            return;
        var command = property.CommandId;
        var request = property.Data.Deserialize<FishermanAction>(JsonSerializerOptions.Web) ?? new();
        var target = request.Position ?? new();
        var sendIdForDebug = request.SendIdForDebug is { Length: <= 32 } id ? id : "";
        // Negated so that a length that is not a number is dropped too. A target at X 120, Z 160
        // is exactly 200 away and passes; a missing position counts as the origin.
        if (!(new Vector3(target.X, target.Y, target.Z).Length() <= MaxCastDistance))
            return;
        object action =
            command == CastCommand
                ? new
                {
                    pumloId = seat.Id,
                    command,
                    sendIdForDebug,
                    position = target,
                    request.IsCast,
                    request.IsMiss,
                    request.ToReady,
                }
                : new
                {
                    pumloId = seat.Id,
                    command,
                    sendIdForDebug,
                    request.IsStart,
                };
        match.Relay(seat, command, JsonSerializer.SerializeToElement(action, JsonSerializerOptions.Web));
        // A reel leaves the float alone. A cast with IsCast false passes null, which takes up the
        // float and counts no cast.
        if (command == CastCommand)
            match.Cast(seat, request.IsCast ? new Vector2(target.X, target.Z) : null);
    }

    private static T Read<T>(JsonElement value) => value.Deserialize<T>(Calls.Format) ?? throw new JsonException("The value is null.");

    /// <summary>
    /// Shared by pick, hit and catch; a hit alone uses BetId, which is 0 when left out.
    /// </summary>
    private sealed record ShadowRequest(int FishShadowId, int BetId = 0);

    private sealed record AttackRequest(int FishShadowId, long Damage);

    private sealed record KnownShadows(List<long> FishShadowIdList);

    private sealed record EventRequest(int EventId);

    /// <summary>
    /// Data stays raw JSON until Relay has checked the user and the command, so a dropped command's
    /// data is not interpreted.
    /// </summary>
    private sealed record CustomProperty(string UserId, int CommandId, JsonElement Data);

    /// <summary>
    /// Serves both commands: the defaults let a cast leave out the reel's field, and the reverse.
    /// </summary>
    private sealed record FishermanAction(
        string? SendIdForDebug = null,
        Point? Position = null,
        bool IsCast = false,
        bool IsMiss = false,
        bool ToReady = false,
        bool IsStart = false
    );

    private sealed record Point(float X = 0, float Y = 0, float Z = 0);
}
