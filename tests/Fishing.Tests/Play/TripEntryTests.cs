/*
 * Checks that missing assets do not stop a player from fishing. One test starts a trip whose
 * avatars never load, the other creates an effect whose resource cannot be had. Both leave out
 * dependencies with null, so they cover these paths alone.
 */
namespace Tesmira.Fishing;

public sealed class TripEntryTests
{
    [Fact]
    public void A_trip_begins_also_when_the_avatars_never_load()
    {
        using var app = TestApp.Start();
        var container = new Container();
        var players = new PlayerManager(new SynchronizeCommunicator(), null!, null!, null!, null!, null!, null!);
        var fish = new FishBehaviourManager(container, null!, null!);
        // Bound and also passed to the presenter, so that both ways lead to the same players and
        // fish.
        container.Bind<PlayerManager>().ToInstance(players);
        container.Bind<FishBehaviourManager>().ToInstance(fish);
        using var fishing = new FishingPresenter(
            container,
            players,
            fish,
            null!,
            null!,
            null!,
            null!,
            new VodoDGSConnectStatus(),
            null!,
            null!,
            null!,
            new AreaChangePhaseNotification(),
            null!,
            new AreaDataPresenter(),
            null!
        );

        var entry = fishing.StartFishingGame();
        // Nothing ever reports the avatars as loaded, so the entry has to stop waiting by itself
        // within these 15 seconds.
        app.Seconds(15);
        Assert.True(entry.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_splash_that_does_not_come_keeps_nobody_from_fishing()
    {
        using var app = TestApp.Start();
        using var effects = new EffectManager(new VodoResourceManager(new MultiGameResourceManager(new Container()), null!), null!);
        // The caller gets an inactive object instead of an exception or an endless wait.
        Assert.False(app.Finish(effects.CreateEffect("ef_float_splash", new SceneObject("Float"), isAttachAutoDisable: false)).Active);
    }
}
