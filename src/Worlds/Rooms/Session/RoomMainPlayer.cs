namespace Tesmira.Worlds;

/// <summary>The avatar that the room's camera follows. The owner's avatar stands, or sits, where it was at the end of the last visit.</summary>
public sealed class RoomMainPlayer(
    RoomVirtualCameraController cameras,
    WorldRidableItemManager ridableItems,
    WorldSpawnManager spawnManager,
    WorldAvatarManager avatars,
    RoomAvatarMovementLogger movementLogger,
    RoomService roomService,
    AppDataHolder appDataHolder,
    Preference preference
) : IDisposable
{
    private const float StepWidth = 0.25f;
    private const float BodyWidth = 0.5f;

    /// <summary>Whoever stands farther away is hardly in the owner's picture.</summary>
    private const float MaxWayToOwner = 2;

    /// <summary>Within this distance of the avatar's middle, furniture is not beside it but in it.</summary>
    private const float StuckRadius = 0.2f;

    /// <summary>After this time the room opens without the avatar, which then appears in it.</summary>
    private const float AvatarTimeoutSeconds = 5;

    /// <summary>In which the others' devices tell where they are. The room opens after it in any case.</summary>
    private const float OthersTimeoutSeconds = 5;

    /// <summary>Visitors who haven't found their place by then are shown at the entrance.</summary>
    private const float MaxSecondsHidden = 15;

    /// <summary>Whoever hasn't moved for this time stays there.</summary>
    private const float RestSeconds = 0.4f;

    /// <summary>Newcomers step aside by themselves if somebody stands at the entrance. Whoever is farther from it has been led away by their user.</summary>
    private const float MaxStepAside = 1;

    /// <summary>
    /// In degrees. Whoever sits may face a side wall: the others at their sides would then stand behind one another, as the camera sees them.
    /// </summary>
    private const float MaxTurnOfSides = 45;

    private static readonly TimeSpan StepInterval = TimeSpan.FromMilliseconds(500);

    /// <summary>Where others stand, as seen from the owner, who faces the camera: so nobody hides anybody, and arms stay apart.</summary>
    private static readonly Vector3[] BesideOwner = [new(0.72f, 0, -0.25f), new(-0.72f, 0, -0.25f), new(1.44f, 0, -0.4f), new(-1.44f, 0, -0.4f)];

    private readonly RoomPlaces _places = new();

    private bool _logsDistance;

    /// <summary>Where the owner's avatar was last: it may be destroyed before the room. Null if it isn't to be stored.</summary>
    private (Vector3 Position, Quaternion Rotation, string Seat)? _lastPlace;

    public WorldPlayer Player { get; private set; } = null!;

    private string Seat => Player.RidableItem != null ? Player.RidableItem.SyncHint : "";

    /// <summary>Turns the avatar to the camera. Visitors stay where they came in, so that their avatars do not overlap.</summary>
    /// <param name="isCentred">Moves the avatar to the middle of the room.</param>
    public void Set(WorldPlayer player, bool isCentred, bool isProfile)
    {
        Player = player;
        if (!player.IsMyAvatar && !isProfile)
            return;
        // Another user's avatar is inactive until their device sends its position, which never happens in a profile.
        player.Owner.Active = true;
        // At the entrance, a visitor would fill the owner's picture while their own room still loads.
        if (!isCentred && !isProfile)
            player.HiddenUntil = App.Time.Now + MaxSecondsHidden;
        // Turns the avatar to the camera, also after a respawn, because spawn points face away from it.
        spawnManager.OnRequestInitialSpawn.Prepend(Unit.Default).Subscribe(_ => player.Owner.Rotation = Quaternion.Identity).AddTo(player);
        if (isCentred || isProfile)
            player.PlaceAt(Vector3.Zero);
    }

    /// <summary>Puts the avatar of a profile into the middle of the room. If furniture stands there, beside or before it.</summary>
    public async Task StandInMiddleAsync(CancellationToken cancel)
    {
        // The physics notice in their next step where the furniture stands.
        await App.Frame.Next(Stage.LastFixed, cancel);
        var place = FindPlaceNear(Vector3.Zero);
        Player.PlaceAt(place);
        // In a friend's profile the user's own avatar is hidden, but the camera follows it.
        avatars.FindMyAvatar()?.WorldPlayer.PlaceAt(place);
    }

    /// <summary>For whoever enters: a bed that appears where they stand lifts them onto it.</summary>
    public Task StandOnFloorAsync(CancellationToken cancel) => StandClearAsync(cancel, RoomPlaces.MaxRugHeight);

    /// <summary>
    /// Leads the user's avatar to the nearest free floor if furniture was put where it stands, which may also have thrown it into the air. On a bed that
    /// was put against a wall it moves over to the free side.
    /// </summary>
    public async Task StandClearAsync(CancellationToken cancel, float maxHeight = RoomPlaces.MaxJumpHeight)
    {
        await App.Frame.Next(Stage.LastFixed, cancel);
        if (Player == null || !Player.IsMyAvatar)
            return;
        if (Player.RidableItem != null)
        {
            if (!ridableItems.IsOpen(Player.RidableItem))
                ridableItems.FindFreeOnSame(Player.RidableItem).FirstOrDefault()?.Ride();
            return;
        }
        var place = Player.Owner.Position;
        if (place.Y > maxHeight || !_places.IsFree(place, StuckRadius))
            Player.PlaceAt(FindPlaceNear(place with { Y = 0 }));
    }

    /// <summary>Visitors come to the owner's side, unless they sat before a game. At the entrance, one of the two would hide the other.</summary>
    public async Task TakePlaceAsync(CancellationToken cancel)
    {
        var entrance = Player.Owner.Position;
        await SitDownAfterGameAsync(cancel);
        await WaitForOthersAsync(cancel);
        // Who only watches has waited for the owner, too, but has nobody to place.
        if (avatars.FindMyAvatar() is not { } mine)
            return;
        if (
            FindOwner() is not { } owner
            || mine is not { Member.Role: not WorldMatchMemberRole.Owner, WorldPlayer: { RidableItem: null, GetPlayerIndex: { } index } }
            || ((entrance - mine.Root.Position) with { Y = 0 }).Length() > MaxStepAside
        )
            return;
        // Each begins with a place of their own, in case two choose at the same time. If that is taken, the nearest free one serves.
        var own = BesideOwner[Math.Max(0, index() - 1) % BesideOwner.Length];
        var middle = owner.Root.Position with { Y = 0 };
        var toCamera = RoomSight.FrontOf(owner) - 180;
        var turn = toCamera + Math.Clamp(Rotations.Difference(toCamera, owner.Root.Angles.Y), -MaxTurnOfSides, MaxTurnOfSides);
        var places = BesideOwner
            .OrderBy(static place => place.Length())
            .Prepend(own)
            .Select(place => middle + Vector3.Transform(place, Rotations.FromAngles(0, turn, 0)))
            .ToList();
        var others = OthersThan(mine.WorldPlayer).Select(static other => other.Root.Position).ToList();
        var goal = places.FirstOrDefault(spot => RoomPlaces.IsInside(spot) && _places.IsFree(spot) && !IsTakenOrHides(spot, others), places[0]);
        var place = _places.FindNear(goal, spot => IsTakenOrHides(spot, others));
        // In a crowd, a place behind another visitor is better than none, or one far from the owner.
        if (IsTakenOrHides(place, others) || Vector3.Distance(place, middle) > MaxWayToOwner)
            place = _places.FindNear(goal, spot => IsTakenOrHides(spot, [middle]));
        mine.WorldPlayer.PlaceAt(place);

        // Whoever stands before or behind somebody hides one of the two, for a camera at its usual place or where the owner looks.
        bool IsTakenOrHides(Vector3 spot, List<Vector3> people) =>
            IsTaken(spot, mine.WorldPlayer)
            || people.Exists(person =>
                new[] { toCamera, turn }.Any(yaw => MathF.Abs(Vector3.Transform(spot - person, Rotations.FromAngles(0, -yaw, 0)).X) < BodyWidth)
            );
    }

    public void ShowToOthers() => Player.HiddenUntil = 0;

    public void FaceCamera() => Player.Owner.Rotation = Rotations.FromAngles(0, cameras.CreateCameraSaveParameter().Angle.Y - 180, 0);

    /// <summary>Turns the user to this view: others have come for their face, not for their back.</summary>
    public void FaceViewers(WorldCameraParameter view)
    {
        if (view.Mode == WorldCameraMode.Tps && avatars.FindMyAvatar() is { StandsStill: true } mine)
            mine.TurnTo(view.Angle.Y + 180);
    }

    /// <summary>Completes when the avatar has loaded.</summary>
    public Task WaitForAvatarAsync(CancellationToken cancel)
    {
        var avatar = Player.Owner.GetBelow<AvatarModerator>(inactiveToo: true);
        return App.Frame.Until(
            () => avatar == null || (avatar.CharacterView is not null && !avatar.IsLoading.CurrentValue),
            AvatarTimeoutSeconds,
            cancel
        );
    }

    public void Return()
    {
        cameras.LoadAndSetCameraPositionFromLocalSave();
        SetPlace(RoomMyAvatarPositionSaveParameter.LoadFromPreference(appDataHolder.PumloId, preference));
    }

    /// <summary>Takes the seat of the last visit.</summary>
    public Task SitDownAgainAsync(CancellationToken cancel) =>
        SitDownAsync(RoomRidableItemSyncHintSaveParameter.LoadFromPreference(appDataHolder.PumloId, preference), cancel);

    /// <summary>From now on, keeps track of where the avatar is, for the next visit. After a crash, that visit begins where this one began.</summary>
    public void TrackPlace()
    {
        var owner = Player.Owner;
        owner.Each(Stage.Update).Subscribe(_ => _lastPlace = (owner.LocalPosition, owner.LocalRotation, Seat)).AddTo(owner);
        _lastPlace = (owner.LocalPosition, owner.LocalRotation, Seat);
        TrackSeat();
        SavePlace();
        cameras.CreateCameraSaveParameter().SaveToPreference(appDataHolder.PumloId, preference);
        preference.SyncSave();
    }

    /// <summary>Places the camera and the avatar as a ready-made room defines them.</summary>
    public async Task ApplyAsync(RoomShowroomParameter? start, CancellationToken cancel)
    {
        cameras.SetupCameraPositionFromParameter(start?.CameraParameter);
        SetPlace(start?.AvatarPositionParameter);
        await SitDownAsync(start?.RidableItemSyncHint, cancel);
    }

    public RoomShowroomParameter CreateParameter() =>
        new(cameras.CreateCameraSaveParameter(), new(Player.Owner.LocalPosition, Player.Owner.LocalRotation), Seat);

    /// <summary>Measures how far the avatar walks, and logs it at the end of the live.</summary>
    public void RecordDistance(CancellationToken cancel)
    {
        movementLogger.Reset();
        Observable
            .Interval(StepInterval)
            .Prepend(Unit.Default)
            .Select(_ => Player.Owner.Position with { Y = 0 })
            .Pairwise()
            .Subscribe(step => movementLogger.Record(Vector3.Distance(step.Previous, step.Current)))
            .RegisterTo(cancel);
        if (_logsDistance || !roomService.IsRunningInLive.CurrentValue)
            return;
        _logsDistance = true;
        roomService.IsRunningInLive.Where(static runs => !runs).Take(1).Subscribe(movementLogger, static (_, logger) => logger.Log(needReset: true));
    }

    public void Dispose() => SavePlace();

    /// <summary>Visitors of a live sit down where they sat before a game, unless somebody else sits there now.</summary>
    private async Task SitDownAfterGameAsync(CancellationToken cancel)
    {
        if (!Player.IsMyAvatar)
            return;
        var seat = await FindSeatAsync(roomService.SeatInLive, cancel);
        if (seat != null)
            seat.Ride();
        TrackSeat();
    }

    private void TrackSeat() => Player.Owner.Each(Stage.Update).Subscribe(_ => roomService.SeatInLive = Seat).AddTo(Player.Owner);

    /// <summary>
    /// Others appear after the room, where they stand. Those who come together take their places one after the other, or one would end up behind another.
    /// </summary>
    private async Task WaitForOthersAsync(CancellationToken cancel)
    {
        Vector3? last = null;
        for (var waited = 0f; waited < OthersTimeoutSeconds; waited += RestSeconds)
        {
            var myId = avatars.FindMyAvatar()?.Member.MemberId ?? int.MaxValue;
            var areHere = avatars.EnumerateAvatars().All(other => other.Member.MemberId >= myId || other.Root.Active);
            Vector3? place = areHere && FindOwner() is { IsLoading.CurrentValue: false } owner ? RestingPlaceOf(owner) : null;
            if (place is { } now && last is { } before && Vector3.Distance(now, before) < StepWidth)
                return;
            last = place;
            await App.Frame.Delay(RestSeconds, cancel);
        }
    }

    /// <summary>Whoever swings rests, too. The owner turns to the camera before they do.</summary>
    private static Vector3 RestingPlaceOf(SimpleWorldAvatarContext avatar) =>
        RoomViewFinder.FurnitureOf(avatar)?.Owner.Position ?? avatar.Root.Position + avatar.Root.Forward;

    /// <summary>Null until their device has sent where they are.</summary>
    private SimpleWorldAvatarContext? FindOwner() =>
        avatars.EnumerateAvatars().FirstOrDefault(static avatar => avatar.Member.Role == WorldMatchMemberRole.Owner && avatar.Root.Active);

    /// <summary>In a friend's profile the user's own avatar is hidden, and takes no place.</summary>
    private bool IsTaken(Vector3 spot, WorldPlayer by) => OthersThan(by).Any(other => Vector3.Distance(other.Root.Position, spot) < BodyWidth);

    private IEnumerable<SimpleWorldAvatarContext> OthersThan(WorldPlayer player) =>
        avatars.EnumerateAvatars().Where(other => other.WorldPlayer != player && other.AvatarModerator.Owner.ActiveInScene);

    private Vector3 FindPlaceNear(Vector3 goal) => _places.FindNear(goal, spot => IsTaken(spot, Player));

    private void SavePlace()
    {
        if (_lastPlace is not var (position, rotation, seat))
            return;
        new RoomMyAvatarPositionSaveParameter(position, rotation).SaveToPreference(appDataHolder.PumloId, preference);
        new RoomRidableItemSyncHintSaveParameter(seat).SaveToPreference(appDataHolder.PumloId, preference);
    }

    private void SetPlace(RoomMyAvatarPositionSaveParameter? position)
    {
        if (position is not { IsValid: true })
            return;
        Player.SetPosition(position.LocalPosition, useGlobalPosition: false);
        Player.Owner.LocalRotation =
            position.LocalRotation.LengthSquared() > 0.5f ? Quaternion.Normalize(position.LocalRotation) : Quaternion.Identity;
    }

    private async Task SitDownAsync(string? seat, CancellationToken cancel)
    {
        var item = await FindSeatAsync(seat, cancel);
        if (item == null)
            return;
        // Viewers come for the owner's face, and want to be beside it. After a game they sit where they sat with the owner.
        if (roomService.IsRunningInLive.CurrentValue && seat != roomService.SeatInLive)
        {
            // The physics notice in their next step where the furniture stands.
            await App.Frame.Next(Stage.LastFixed, cancel);
            item = ridableItems.FindFreeOnSame(item).FirstOrDefault(RoomSight.HasRoomForCamera);
        }
        if (item != null)
            item.Ride();
        else
            await StandInMiddleAsync(cancel);
    }

    private async Task<WorldRidableItem?> FindSeatAsync(string? seat, CancellationToken cancel)
    {
        if (string.IsNullOrEmpty(seat))
            return null;
        // Seats get their names when their furniture starts.
        for (var frame = 0; frame < 3 && !ridableItems.FindRidableItemsByHint(seat).Any(); frame++)
            await App.Frame.Next(cancel);
        return ridableItems.FindRidableItemsByHint(seat).FirstOrDefault();
    }
}
