/*
 * Checks the parts of a stage that change over time: warps between areas, triggers, the gliding of
 * synchronised objects and the failure of a world's start. The tests act on the yard's components,
 * let its clock run and then look at which named objects are active. "Here" is what area 0 shows
 * and "There" what area 1 shows. A new yard is made for each test case and disposed after it.
 */
namespace Tesmira.Worlds;

public sealed class StageTests : IDisposable
{
    private readonly TestYard _yard = new();

    public void Dispose() => _yard.Dispose();

    /// <summary>
    /// The yard answers to areas 0 and 1, so these two indices lie just outside on either side. The
    /// short limit also demands that such a warp ends at once and does not stay marked as running.
    /// </summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(2)]
    public void A_warp_to_an_area_that_is_not_there_changes_nothing(int area)
    {
        var warps = _yard.Root.Require<WorldWarpController>();
        warps.SetEnableArea(area);
        _yard.App.Finish(warps.DoWarpAsync(area, default), withinSeconds: 0.1f);
        Assert.Equal((true, false, false), (IsShown("Here"), IsShown("There"), warps.IsWarping));
    }

    /// <summary>
    /// The player is already noted as being in area 1. After 0.5 seconds the warp has yet to
    /// arrive, so the reset must give way and the index stays 1; after 1.5 or 3 seconds it has
    /// arrived, and the reset brings both index and scenery back to 0.
    /// </summary>
    [Theory]
    [InlineData(0.5, 1)]
    [InlineData(1.5, 0)]
    [InlineData(3, 0)]
    public void Resetting_a_player_returns_them_to_the_first_area_unless_a_warp_is_about_to_move_them(float seconds, int area)
    {
        var warps = _yard.Root.Require<WorldWarpController>();
        var player = _yard.PlayerAt(-5);
        player.WarpComponentIndex = 1;
        var warp = warps.WarpAsync(1, 0, default);
        _yard.App.Seconds(seconds);
        warps.ReturnToInitialArea(player);
        _yard.App.Finish(warp);
        Assert.Equal((area, area == 0, area == 1), (player.WarpComponentIndex, IsShown("Here"), IsShown("There")));
    }

    /// <summary>
    /// The exception has to reach the caller through the task, yet the cover must become
    /// transparent again and the warping flag must fall. Otherwise the user would be left before a
    /// covered picture.
    /// </summary>
    [Fact]
    public void A_warp_that_fails_on_arrival_uncovers_the_picture_and_opens_the_gates()
    {
        var warps = _yard.Root.Require<WorldWarpController>();
        var warp = warps.WarpAsync(1, 0, default, static () => throw new InvalidDataException());
        Assert.Throws<InvalidDataException>(() => _yard.App.Finish(warp));
        Assert.Equal((0, false), (_yard.Root.Find("Fade")!.Require<Image>().Color.A, warps.IsWarping));
    }

    /// <summary>
    /// The callback itself records whether the new area is shown at the moment of arrival. It must
    /// have run within 1.5 seconds although the pause lasts 5.
    /// </summary>
    [Fact]
    public void Who_warps_to_a_friend_is_placed_beside_them_at_once_however_long_their_own_picture_stays_covered()
    {
        var warps = _yard.Root.Require<WorldWarpController>();
        var isThereOnArrival = false;
        warps.WarpAsync(1, pauseSeconds: 5, default, () => isThereOnArrival = IsShown("There")).Forget();
        _yard.App.Seconds(1.5f);
        Assert.True(isThereOnArrival);
    }

    /// <summary>
    /// Both players stand on the plate that lights the lamp. Destroying the first must leave it lit
    /// for the second, and destroying the second must put it out, though neither has walked off.
    /// </summary>
    [Fact]
    public void A_player_who_leaves_the_world_is_removed_from_its_triggers()
    {
        var first = _yard.PlayerAt(-5);
        var second = _yard.PlayerAt(-5);
        first.Owner.Destroy();
        _yard.App.Frames(5);
        Assert.True(IsShown("Lamp"));
        second.Owner.Destroy();
        _yard.App.Frames(5);
        Assert.False(IsShown("Lamp"));
    }

    /// <summary>
    /// A pose arrives on every sixth frame, 0.3 further on, so even motion means 0.3 / 6 = 0.05 per
    /// frame. The first six frames are left out of the check. The clock runs for 30 seconds
    /// beforehand, so that nothing can depend on the first pose arriving near time zero.
    /// </summary>
    [Fact]
    public void A_synchronised_object_glides_evenly_from_its_first_pose_on()
    {
        var thing = new SceneObject("Ball");
        var glide = new WorldPoseInterpolator(0.1f);
        _yard.App.Seconds(30);
        var steps = new List<float>();
        var before = 0f;
        for (var frame = 0; frame < 60; frame++)
        {
            if (frame % 6 == 0)
                glide.Receive(new(new(frame * 0.05f, 0, 0), Quaternion.Identity), thing);
            _yard.App.Frames();
            glide.Move(thing, warpSqrMagnitude: 4);
            steps.Add(thing.Position.X - before);
            before = thing.Position.X;
        }
        Assert.All(steps.Skip(6), step => Assert.Equal(0.05, step, 0.005));
    }

    [Fact]
    public void A_world_that_cannot_start_ends_with_its_error()
    {
        // The start is meant to fail in the factory, so the other services can be null.
        var manager = new WorldGameManager<IWorldGameContext>(null!, null!, null!, null!, null!, null!, null!, null!, new BrokenFactory());
        using var quit = manager.OnQuit.ToLiveList();
        manager.Start(_yard.Root, null!, null!);
        Assert.IsType<InvalidDataException>(quit.Result.Exception);
    }

    private bool IsShown(string name) => _yard.Root.Find(name)!.Active;

    private sealed class BrokenFactory : IWorldGameContextFactory<IWorldGameContext>
    {
        /// <summary>
        /// It throws directly instead of returning a failed task, so the manager has to turn even
        /// that into the end of OnQuit.
        /// </summary>
        public Task<IWorldGameContext> CreateContextAsync(SceneObject root, LiveGamingMedia media, LiveGame game, CancellationToken cancel) =>
            throw new InvalidDataException();
    }
}
