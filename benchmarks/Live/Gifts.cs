/*
 * Drops a pile of a hundred gifts onto the stage of a running live. The drawn cases measure the
 * scene after it has had time to settle; the memory case has a loop of its own, which ends one
 * live, starts another and compares the managed memory after each.
 */
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>A live with a hundred gifts lying on its stage, drawn. To be compared with "home-drawn".</summary>
public class Gifts : OnAir
{
    /// <summary>
    /// The counts add up to 100.
    /// </summary>
    private static readonly (int Id, int Count)[] Pile = [(3, 40), (4, 20), (5, 10), (7, 10), (1237, 10), (1238, 10)];

    /// <summary>
    /// Goes on rising from pile to pile, so that no two gifts of a case share an id.
    /// </summary>
    private int _lastEntityId;

    public override bool Draws => true;

    protected static GiftManager Manager => Get<GiftManagerService>().GiftManager!;

    public override void SetUp()
    {
        base.SetUp();
        Finish(App.Frame.Until(() => Manager.IsInitialized()));
        SpawnPile();
        Finish(App.Frame.Delay(6));
    }

    protected void SpawnPile() =>
        Finish(
            Task.WhenAll(
                from kind in Pile
                from _ in Enumerable.Range(0, kind.Count)
                select Manager.Spawn(new GiftMotion { EntityId = ++_lastEntityId, GiftId = kind.Id }, waitOnlyLoadGift: false, default)
            )
        );
}

/// <summary>The same with two guests on stage.</summary>
public sealed class BusyLive : Gifts
{
    public override void SetUp()
    {
        base.SetUp();
        Finish(HostApp.Current.Servers.SendCommandAsync("guests 2"));
        // Three avatars: the owner and the two guests.
        Finish(App.Frame.Until(static () => App.Scene.GetAll<AvatarModerator>().Count(static avatar => avatar.CharacterView != null) == 3));
        Finish(App.Frame.Delay(2));
    }
}

/// <summary>Memory after a live with a hundred gifts, and after one with two thousand.</summary>
public sealed class GiftsMemory : Gifts
{
    public override bool IsLong => true;

    public override string Measure()
    {
        using var app = TestApp.Start(Options!);
        SetUp();
        var before = EndLive();
        Finish(
            Get<LivePlayController>().StartLiveAsync(new MediaCreatePost("Again"), autoTweet: false, "avatar_home", enableRoom: false, null, default)
        );
        Finish(App.Frame.Until(() => Manager.IsInitialized()));
        // Twenty piles of a hundred, each expired before the next, so the gifts never lie there
        // all at once.
        for (var hundreds = 0; hundreds < 20; hundreds++)
        {
            SpawnPile();
            Manager.ExpireAllGift();
        }
        return $"{Name}: {before:0.0} MB before, {EndLive():0.0} MB after";

        // Ends the live and runs three more seconds before the forced collection, so that what is
        // let go in those frames is not counted.
        double EndLive()
        {
            TearDown();
            app.Seconds(3);
            return GC.GetTotalMemory(forceFullCollection: true) / 1e6;
        }
    }
}
