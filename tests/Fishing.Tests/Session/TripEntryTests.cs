/*
 * Checks that missing avatars or effects do not stop a player from fishing. The objects are built
 * by hand with null for many collaborators, and the test app's time is advanced until the work is
 * done.
 */
namespace Tesmira.Fishing;

public sealed class TripEntryTests
{
    [Fact]
    public void A_trip_begins_even_when_avatars_do_not_load()
    {
        using var app = TestApp.Start();
        var container = new Container();
        var players = new PlayerManager(new SynchronizeCommunicator(), null!, null!, null!, null!);
        var fish = new FishBehaviourManager(container, null!, null!, null!);
        // The managers are bound in the container as the same instances that the presenter
        // receives.
        container.Bind<PlayerManager>().ToInstance(players);
        container.Bind<FishBehaviourManager>().ToInstance(fish);
        using var fishing = new FishingPresenter(
            container,
            players,
            new(players, null!, null!),
            fish,
            null!,
            null!,
            null!,
            null!,
            new VodoDGSConnectStatus(),
            null!,
            new AreaChangePhaseNotification(),
            null!,
            new AreaDataPresenter(),
            new FightFeedback(null!, null!, null!, null!)
        );

        var entry = fishing.StartFishingGame();
        // Fifteen seconds of app time must be enough for entry to stop waiting for avatars; a
        // faulted or cancelled task would fail the check too.
        app.Seconds(15);
        Assert.True(entry.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_missing_splash_effect_does_not_block_fishing()
    {
        using var app = TestApp.Start();
        using var effects = new EffectManager(new VodoResourceManager(new MultiGameResourceManager(new Container()), null!), null!);
        // An effect that cannot be loaded still yields an object, only an inactive one, so callers
        // need no null check.
        Assert.False(app.Finish(effects.CreateEffect("ef_float_splash", new SceneObject("Float"), isAttachAutoDisable: false)).Active);
    }
}
