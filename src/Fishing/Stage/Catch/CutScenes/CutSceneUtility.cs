/*
 * Prepares the stage's timelines, which find their tracks by name, for the boat and avatars of the
 * current crew. BindObjects does the main part: it ties the stage's locators to the boat, binds
 * avatars by slot, then the boat and its cabin, and ends in standby with the main camera in front.
 * It needs the BoatManager to have its BoatObjects already. While a cut scene plays,
 * SetTouchCancel and WaitUntilCancelled share one cancellation source: a touch cancels it, and the
 * wait answers by jumping to the closing part.
 */
namespace Tesmira.Fishing;

/// <summary>Binds what exists only at run time to the tracks of the stage's timelines, switches cameras, and skips cut scenes.</summary>
public sealed class CutSceneUtility
{
    public const int Slots = 4;
    /// <summary>
    /// One above and one below the default, so that a switched camera also wins over, or yields to,
    /// those left at the default.
    /// </summary>
    private const int InFront = StageObjects.DefaultCameraPriority + 1;
    private const int Behind = StageObjects.DefaultCameraPriority - 1;
    private const string BoatTrack = "Boat Animation Track";

    [Inject]
    private readonly BoatManager _boatManager;

    [Inject]
    private readonly StageObjects _stage;

    public static string GetBoatTrackName(int index) => $"{BoatTrack} {index}";

    /// <summary>A timeline without the track is left as it is.</summary>
    public static void BindingTargetObject(TimelinePlayer director, string trackName, EngineObject? bindObject)
    {
        // A null object is still passed to Bind, not skipped; callers use that for slots without a
        // player.
        if (TrackOf(director, trackName) is { } track)
            director.Bind(track, bindObject);
    }

    /// <inheritdoc cref="BindingTargetObject"/>
    public static void SetEnableMute(TimelinePlayer director, string trackName, bool isMuted)
    {
        if (TrackOf(director, trackName) is { } track)
            director.SetMuted(track, isMuted);
    }

    /// <summary>
    /// The format pads the slot to two digits: slot 0 looks for "Avatar_00", slot 3 for
    /// "Avatar_03".
    /// </summary>
    public static void BindAvatarsToTimeline(TimelinePlayer director, IReadOnlyList<Animator?> avatars) =>
        BindAvatars(director, "Avatar_{0:00}", avatars);

    public static void BindBoatToTimeline(TimelinePlayer director, Animator boatAnimator, SceneObject beforeBoat, SceneObject afterBoat)
    {
        BindingTargetObject(director, "Boat_A", beforeBoat);
        BindingTargetObject(director, "Boat_B", afterBoat);
        BindingTargetObject(director, "OnBoat", boatAnimator);
    }

    /// <summary>Only the camera track of the catcher's slot plays.</summary>
    public void BindObjectsToCatchTimeline(Animator? avatar, int targetIndex)
    {
        var director = _stage.StageTimeLine.CatchTimeline;
        // With targetIndex 2, tracks 0, 1 and 3 are muted and 2 is unmuted, which also undoes the
        // muting from an earlier catch.
        for (var slot = 0; slot < Slots; slot++)
            SetEnableMute(director, $"VCam Track {slot}", slot != targetIndex);
        BindingTargetObject(director, "Avatar Animation Track", avatar);
    }

    public static void BindCameras(StageObjects stageObjects, Camera vodoCamera)
    {
        // Inactive canvases are included, so that views which open later have their camera too.
        // Canvases placed in the world keep theirs.
        foreach (var canvas in stageObjects.Owner.GetAllBelow<Canvas>(inactiveToo: true).Where(canvas => canvas.Place != CanvasPlace.World))
            canvas.Camera = vodoCamera;
    }

    public void SetCameraEnable(VirtualCamera targetCamera)
    {
        // Only these two cameras change. One enabled earlier stays in front until ResetCamera or,
        // for the secondary camera, PutIntoStandby lowers it.
        _stage.MainCam.Priority = Behind;
        targetCamera.Priority = InFront;
        if (targetCamera.Owner.Get<Animator>() is not { } shake)
            return;
        shake.Enabled = true;
        shake.Play(shake.State().Name);
    }

    public void ResetCamera(VirtualCamera targetCamera)
    {
        _stage.MainCam.Priority = InFront;
        targetCamera.Priority = Behind;
        targetCamera.Owner.Get<Animator>()?.Enabled = false;
    }

    /// <summary>Deactivates all cut scenes and shows the main camera's view.</summary>
    public void PutIntoStandby()
    {
        if (_stage == null)
            return;
        var timelines = _stage.StageTimeLine;
        // A timeline missing from this list stays active in standby, so a new cut scene has to be
        // added here.
        ReadOnlySpan<TimelinePlayer> cutScenes =
        [
            timelines.GameStartTimeline,
            timelines.BigFishStartTimeline,
            timelines.BossStartTimeline,
            timelines.BossStartShortTimeline,
            timelines.AnotherWorldWarpTimeline,
            timelines.AnotherWorldBossStartTimeline,
            timelines.FishingResultSmallTimeline,
            timelines.MissionStart,
            timelines.MissionSuccessSolo,
            timelines.MissionSuccessCollaboration,
            timelines.MissionFailure,
            timelines.MissionCoinGet,
            timelines.CatchTimeline,
            timelines.CelebrateTimeline,
            timelines.RodSelectZoomInTimeline,
            timelines.BattleWinTimeline,
            timelines.BattleLoseTimeline,
        ];
        foreach (var director in cutScenes)
            director.Owner.Active = false;
        _stage.SecondaryCam.Priority = Behind;
        _stage.SecondaryCam.Owner.Active = false;
        _stage.MainCam.Priority = InFront;
        _stage.MainCam.Owner.Active = true;
    }

    /// <summary>The first touch that ends after the delay cancels, unless it is to be ignored.</summary>
    public static void SetTouchCancel(CancellationTokenSource cts, int delayMilliSeconds, Func<bool>? isIgnored = null)
    {
        // Dividing by 1000.0 keeps the fraction: 1500 ms gives 1.5 s, where whole numbers would
        // give 1.
        var from = App.Time.Now + delayMilliSeconds / 1000.0;
        // The subscription lives until the source is cancelled, by this touch or by anyone else.
        // Disposing the source without cancelling it would leave the subscription running, and its
        // Cancel would then throw.
        App.Frame.Each(Engine.Stage.Update)
            .Where(_ => App.Time.Now >= from && InputUtility.IsDoneTouchAction() && isIgnored?.Invoke() != true)
            .Subscribe(_ => cts.Cancel())
            .RegisterTo(cts.Token);
    }

    public static DestinationMarker? GetJumpReceiver(TimelinePlayer targetDirector, string markerName) =>
        targetDirector.Timeline == null ? null : targetDirector.Timeline.FindJump(markerName)?.Destination;

    /// <summary>Waits until the timeline reaches its closing part; cancelling skips there.</summary>
    public static async Task WaitUntilCancelled(TimelinePlayer timeline, string targetJumpMarkerName, CancellationTokenSource cts, bool isForceCancel)
    {
        // Without the marker there is no wait, and the source stays uncancelled even with
        // isForceCancel.
        if (GetJumpReceiver(timeline, targetJumpMarkerName) is not { } closing)
            return;
        // Cancellation is part of the condition, not a token for the wait, so it ends the wait
        // normally and the jump below still runs.
        await App.Frame.Until(() => !timeline.IsPlaying || timeline.Time >= closing.Time || cts.IsCancellationRequested);
        // Only ever skips forward: with the closing part at 6 s, a cancel at 2.5 s jumps to 6,
        // while a timeline already at 6.1 s or stopped is left alone.
        if (timeline.IsPlaying && timeline.Time < closing.Time)
            timeline.Time = closing.Time;
        // Also ends a touch subscription that SetTouchCancel tied to this source.
        if (isForceCancel)
            cts.Cancel();
    }

    /// <summary>
    /// Null until BoatPresenter has handed over the scene's boats, so the binding methods that use
    /// it must run after that.
    /// </summary>
    public BoatObjects GetBoatObjects() => _boatManager.BoatObjects!;

    public void BindObjects(IReadOnlyList<Animator> avatars)
    {
        var timelines = _stage.StageTimeLine;
        var boat = GetBoatObjects();
        // Slots match by index, so the boat needs a locator for each one of the stage.
        foreach (var (slot, follower) in _stage.AvatarLocators.Index())
            follower.Sources[0] = new(boat.AvatarLocators[slot], 1);
        BindAvatars(timelines.GameStartTimeline, "Avatar_{0:00}_Animation", avatars);
        // These track names count from 1: slot 0 is "Activation Track (1)". With two avatars,
        // slots 2 and 3 are bound to null, so no effect of an absent player is bound.
        for (var slot = 0; slot < Slots; slot++)
            BindingTargetObject(
                timelines.GameStartTimeline,
                $"Activation Track ({slot + 1})",
                slot < avatars.Count ? boat.AvatarEffects[slot] : null
            );
        // Here the names count from 0, unlike the activation tracks above.
        foreach (
            var director in (TimelinePlayer[])
                [
                    timelines.BigFishStartTimeline,
                    timelines.BossStartTimeline,
                    timelines.BossStartShortTimeline,
                    timelines.AnotherWorldBossStartTimeline,
                ]
        )
            BindAvatars(director, "Avatar Animation Track ({0})", avatars);
        foreach (
            var director in (TimelinePlayer[])
                [
                    timelines.GameStartTimeline,
                    timelines.BossStartTimeline,
                    timelines.BossStartShortTimeline,
                    timelines.AnotherWorldWarpTimeline,
                    timelines.AnotherWorldBossStartTimeline,
                ]
        )
        {
            BindingTargetObject(director, BoatTrack, boat.BoatAnimator);
            // Takes the cabin of the moment: SetBoat replaces Cabin but binds nothing itself.
            BindingTargetObject(director, "BoatCabin", boat.Cabin);
        }
        BindObjectsToCelebrateTimelines();
        PutIntoStandby();
    }

    public void BindObjectsToCelebrateTimelines() => BindingBattleResultTimeline(_stage.StageTimeLine.CelebrateTimeline);

    public void BindingBattleResultTimeline(TimelinePlayer director)
    {
        // One boat animator drives all four numbered tracks, "Boat Animation Track 0" to "Boat
        // Animation Track 3".
        for (var slot = 0; slot < Slots; slot++)
            BindingTargetObject(director, GetBoatTrackName(slot), GetBoatObjects().BoatAnimator);
    }

    public void BindUIObjects(StageObjects stageObjects, SceneObject resultView, SceneObject stageBg, SceneObject directingUI)
    {
        var director = stageObjects.StageTimeLine.CelebrateTimeline;
        BindingTargetObject(director, "Bellwick_FishResult", resultView);
        BindingTargetObject(director, "CelebrateBG", stageBg);
        BindingTargetObject(director, "CloseButton", directingUI);
    }

    /// <summary>
    /// Null for a missing timeline as well as a missing track, so a misspelled name is skipped
    /// without an error.
    /// </summary>
    private static TimelineTrack? TrackOf(TimelinePlayer director, string name) =>
        director.Timeline == null ? null : director.Timeline.FindTrack(name);

    private static void BindAvatars(TimelinePlayer director, string trackFormat, IReadOnlyList<Animator?> avatars)
    {
        // Runs over all slots, not over the avatars, so that slots beyond the crew are bound to
        // null.
        for (var slot = 0; slot < Slots; slot++)
            BindingTargetObject(director, string.Format(trackFormat, slot), avatars.ElementAtOrDefault(slot));
    }
}
