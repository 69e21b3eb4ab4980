namespace Tesmira.Worlds;

/// <summary>
/// Waves and dances are for those who watch, so an avatar that stands turns for them: the owner, whose picture the viewers see, to the camera, and others
/// to a friend nearby, or else to the camera. In a room, everybody looks from the same side: there nobody turns their back to the camera for a friend.
/// </summary>
public sealed class WorldEmoteTurn(WorldCameraManager cameras, WorldAvatarManager avatars, AvatarEmoteControllerHolder emotes)
{
    private const float MaxFriendDistance = 4;

    /// <summary>In degrees. So far from the camera, it still shows the face.</summary>
    private const float MaxTurnInRoom = 50;

    /// <summary>On the others' devices one stands up a little later, and sits too long to dance.</summary>
    private const float SecondsUntilSeen = 0.5f;

    /// <summary>From a dancer to a friend, in metres.</summary>
    private const float ArmsLength = 0.9f;

    private readonly RoomPlaces _places = new();

    public void Follow(SimpleWorldAvatarContext avatar)
    {
        if (emotes.Controller == null)
            return;
        emotes
            .Controller.OnExecuteEmote.Where(_ => avatar.StandsStill && cameras.Parameter.Mode == WorldCameraMode.Tps)
            .Subscribe(_ => avatar.TurnTo(FindYaw(avatar)))
            .AddTo(avatar.Root);
        var ride = avatar.WorldPlayer.GetFeature<WorldAvatarRidableController>()!;
        // Every emote takes the place of a dance that still waits.
        emotes
            .Controller.OnExecuteEmote.SubscribeAwait(
                async (emote, cancel) => await StandUpToDanceAsync(avatar, ride, emote.AvatarEmoteContainer, cancel),
                AwaitOperation.Switch
            )
            .AddTo(avatar.Root);
    }

    private async Task StandUpToDanceAsync(
        SimpleWorldAvatarContext avatar,
        WorldAvatarRidableController ride,
        AvatarEmoteContainer emote,
        CancellationToken cancel
    )
    {
        if (emote.EmoteKind != AvatarEmoteKind.WholeEmote || !ride.IsPlayingRidableMotion)
            return;
        ride.Leave();
        await App.Frame.Until(() => !ride.IsPlayingRidableMotion, cancel);
        // Whoever leant back on a bed would dance on it, above a friend who sits there and half out of their picture.
        var place = avatar.Root.Position;
        if (cameras.IsUseClampData && place.Y > RoomPlaces.MaxRugHeight)
            ride.StepTo(_places.FindNear(place with { Y = 0 }, spot => OthersNear(avatar, spot, ArmsLength).Any()));
        await App.Frame.Delay(SecondsUntilSeen, cancel);
        // The user may have sat down again.
        if (emotes.Controller != null && !ride.IsPlayingRidableMotion)
            emotes.Controller.Play(emote);
    }

    private float FindYaw(SimpleWorldAvatarContext avatar)
    {
        var toCamera = cameras.Parameter.Angle.Y + 180;
        if (FindFriend(avatar) is not { } friend)
            return toCamera;
        var toFriend = avatar.YawTo(friend);
        return cameras.IsUseClampData ? toCamera + Math.Clamp(Rotations.Difference(toCamera, toFriend), -MaxTurnInRoom, MaxTurnInRoom) : toFriend;
    }

    private SceneObject? FindFriend(SimpleWorldAvatarContext avatar)
    {
        if (avatar.Member.Role == WorldMatchMemberRole.Owner)
            return null;
        var place = avatar.Root.Position;
        return OthersNear(avatar, place, MaxFriendDistance).MinBy(other => Vector3.DistanceSquared(other.Position, place));
    }

    private IEnumerable<SceneObject> OthersNear(SimpleWorldAvatarContext avatar, Vector3 place, float maxDistance) =>
        avatars
            .EnumerateAvatars()
            .Select(static other => other.Root)
            .Where(other => other != avatar.Root && other.ActiveInScene && Vector3.Distance(other.Position, place) < maxDistance);
}
