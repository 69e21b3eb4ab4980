using Tesmira.Desktop;
using Tesmira.Features;
using Tesmira.Fishing;

namespace Benchmarks;

/// <summary>Four anglers with their floats out in a full sea; the owner fishes on. Without drawing.</summary>
public class FishingTrip : OnAir
{
    /// <summary>The game server goes by the wall clock.</summary>
    public override TimeSpan Pause => TimeSpan.FromMilliseconds(Draws ? 0 : 14);

    public override void SetUp()
    {
        base.SetUp();
        Finish(HostApp.Current.Servers.SendCommandAsync("guests 3"));
        Finish(HostApp.Current.Servers.SendCommandAsync("medals 100000"));
        foreach (var button in (string[])["ExtraButton", "LiveGameButton", "PlayGame20", "LocationSelectButton"])
            Finish(Press(button));
        var game = FishingMenuSteps.Game();
        var players = game.Resolve<PlayerManager>();
        var presenter = game.Resolve<FishingPresenter>();

        // The guests have no programs that would say that they are there, or cast.
        var guests = Get<LiveService>().CollabUsers.Select(guest => new VodoPlayer { PumloId = guest.PumloId, RoleType = RoleType.Member });
        players.OnUserChangeHost(guests.ToDictionary(guest => guest.PumloId, VodoPlayer? (guest) => guest));
        Finish(Press("StartButton"));
        Finish(App.Frame.Until(() => presenter.IsReadyToFishing && App.Scene.GetAll<FishermanBehaviour>().Count() == 4));
        foreach (var (slot, guest) in players.Players.Index().Skip(1))
            presenter
                .FishermanOf(guest.PumloId)!
                .AddQueue(
                    new()
                    {
                        PumloId = guest.PumloId,
                        IsCast = true,
                        Position = new(-0.8f * slot, 0, -3),
                    }
                );
        Finish(App.Frame.Until(() => App.Scene.GetAll<FishBehaviour>().Count() >= 6));
        DebugAutoFishing.Create();
    }

    public static async Task Press(string name)
    {
        while (!TryPress(name))
        {
            TryPress("BannerClose");
            TryPress("InvitationTutorialOk");
            await App.Frame.Delay(0.5f);
        }

        static bool TryPress(string name)
        {
            if (!AppDriver.Shows(name) || App.Scene.Find(name)!.Get<Button>() is not { CanInteract: true } button)
                return false;
            button.Click();
            return true;
        }
    }
}

/// <summary>The same trip, drawn while all four wait for a bite that does not come: a fight or a catch would be another picture each time.</summary>
public sealed class FishingTripDrawn : FishingTrip
{
    public override bool Draws => true;

    public override void SetUp()
    {
        base.SetUp();
        var anglers = App.Scene.GetAll<FishermanBehaviour>().ToList();
        Finish(App.Frame.Until(() => anglers.TrueForAll(static angler => angler.IsState(FishermanState.Sea) && angler.BiteFishId == 0)));
        DebugAutoFishing.DestroyAll();
        foreach (var angler in anglers)
            angler.SetCastingCoolDownTime(3600);
    }
}

/// <summary>Memory must stay level. The pools of fish shadows fill as rarer kinds come by, and then hold what they have.</summary>
public sealed class FishingForHalfAnHour : FishingTrip
{
    public override bool IsLong => true;

    public override string Measure()
    {
        using var app = TestApp.Start(Options!);
        SetUp();
        var footer = FishingMenuSteps.Game().Resolve<VodoFooter>();
        var start = DateTime.UtcNow;
        for (var frame = 1; frame <= 30 * 3600; frame++)
        {
            app.Frames();
            Thread.Sleep((int)Math.Max(0, frame * 1000 / 60.0 - (DateTime.UtcNow - start).TotalMilliseconds));
            if (frame % 7200 == 0)
            {
                var shadows = App.Scene.GetAll<FishShadowModel>(inactiveToo: true).ToList();
                var pooled = shadows.Sum(shadow => shadow.Owner.GetAllBelow<Component>(inactiveToo: true).Count());
                Console.WriteLine(
                    $"  minute {frame / 3600}: {GC.GetTotalMemory(true) / 1e6:0.0} MB, {App.Scene.GetAll<Component>(inactiveToo: true).Count() - pooled} components and {shadows.Count} fish shadows, {footer.CurrentMedalNum} medals"
                );
            }
        }
        TearDown();
        return $"{Name}: done";
    }
}
