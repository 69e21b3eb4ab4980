/*
 * Fills a world with walking avatars, and lets subclasses vary it through Members and StartAsync.
 * SetUp has guests join the live, calls Enter and puts a finger on the joystick; BeforeFrame then
 * moves the stick and sends packets for the other members. Enter must come before SendPackets,
 * because it sets the message manager that carries them. It can run again once the world has been
 * left, as WorldTenTimes does.
 */
using Google.Protobuf;
using Nobrin.Tesmira.MultiGame.World.Protobuf;
using Tesmira.Avatars;
using Tesmira.Desktop;
using Tesmira.Features;
using Tesmira.Worlds;

namespace Benchmarks;

/// <summary>The lobby with eight walking avatars: the owner's, and seven whose packets come ten times a second. It may take 3 ms without drawing.</summary>
public class World : OnAir
{
    private const int LobbyId = 100;
    /// <summary>
    /// At 60 frames a second, every sixth frame gives ten packets a second.
    /// </summary>
    private const int FramesPerPacket = 6;

    /// <summary>
    /// Comes from the container of the world on stage, so Enter resolves it anew at each entry.
    /// </summary>
    private WorldMessageManagerBase _messages = null!;
    private AnchoredRect _stick = null!;

    /// <summary>
    /// Includes the owner: with 8, SendPackets speaks for members 2 to 8, and with 1 for nobody.
    /// </summary>
    protected virtual int Members => 8;

    public override void SetUp()
    {
        base.SetUp();
        Finish(HostApp.Current.Servers.SendCommandAsync("guests 3"));
        Finish(App.Frame.Until(() => Get<LiveService>().CollabUsers.Count == 3));
        Enter();
        _stick = AppDriver.FindTouchable("MoveJoystick").Rect;
        // The finger stays down after SetUp; BeforeFrame only moves it.
        Finish(AppDriver.HoldAsync(_stick.ToScreen(_stick.Area.Center)));
    }

    public override void BeforeFrame()
    {
        if (App.Time.FrameCount % FramesPerPacket != 0)
            return;
        // Two radians a second lead the stick round its centre in about 3.1 s, so the owner's
        // direction keeps changing.
        var turn = (float)App.Time.Real * 2;
        AppDriver.MoveAsync(_stick.ToScreen(_stick.Area.Center + 30 * new Vector2(MathF.Cos(turn), MathF.Sin(turn))), 0).Forget();
        SendPackets();
    }

    /// <summary>Enters the world, and waits until all members have appeared.</summary>
    protected void Enter()
    {
        Finish(StartAsync());
        var world = Container.Of(App.Scene.Get<WorldStage>()!.Owner);
        _messages = world.Resolve<WorldMessageManagerBase>();
        var match = world.Resolve<WorldMatchManager>().Match;
        // Members already in the match count too, so only the missing ones are added.
        for (var visitor = 0; match.MembersCount < Members; visitor++)
            match.AddVisitor($"sample{visitor:D20}");
        // Keeps packets flowing while this method waits for the avatars. Leaving the method
        // disposes of the timer, and BeforeFrame sends them from then on.
        using var feeding = Observable.Interval(TimeSpan.FromSeconds(0.1)).Subscribe(_ => SendPackets());
        Finish(
            App.Frame.Until(() =>
                App.Scene.GetAll<WorldPlayer>().Count(player => player.Owner.GetBelow<AvatarModerator>()?.CharacterView != null) == Members
            )
        );
        Finish(App.Frame.Delay(1));
    }

    protected virtual async Task StartAsync()
    {
        var games = await Get<MediaRepository>().GetLiveGameListAsync(Get<LiveService>().MediaId.Value, default);
        await Get<WorldSwitcher>().SwitchWorldAsync(games.Result.First(game => game.GameId == LobbyId), default);
        await App.Frame.Until(() => App.Scene.Get<WorldPlayer>() != null);
    }

    /// <summary>They walk in a ring before the owner's camera.</summary>
    private void SendPackets()
    {
        // Member 1 is the owner, who walks by the stick.
        for (var member = 2; member <= Members; member++)
        {
            // Spaces the others evenly on a ring of radius 1: with 8 members they stand a seventh
            // of a turn apart, about 51 degrees. With one member the loop does not run, so the
            // divisor is never 0.
            var (sin, cos) = MathF.SinCos((float)App.Time.Real + member * MathF.Tau / (Members - 1));
            // Facing and velocity follow from the position, as its derivative at one radian a
            // second. At angle 0 the avatar stands at (0, 0, -2.5) and heads along +x.
            var state = new WorldAvatarSyncData
            {
                Timestamp = (int)(App.Time.Real * 1000),
                Position = new Vector3(sin, 0, cos - 3.5f).ToWire(),
                RotationEuler = Rotations.Look(new(cos, 0, -sin), Vector3.UnitY).ToWire(),
                Velocity = new Vector2(cos, -sin).ToWire(),
                RidableItemIndex = -1,
            };
            var packet = new WorldSyncComponentDataList
            {
                List =
                {
                    new WorldSyncComponentData
                    {
                        MemberId = member,
                        Tag = "c",
                        Data = state.ToByteString(),
                    },
                },
            };
            _messages.SendMessage(member, WorldMessageSendType.Owner, WorldMessageType.WorldSyncComponentDataList, packet.ToByteArray());
        }
    }
}

/// <summary>The same with its picture. It may cost four times as much as <see cref="HomeDrawn"/>.</summary>
public sealed class WorldDrawn : World
{
    public override bool Draws => true;
}

/// <summary>Enters and leaves the full lobby ten times; memory must stay level.</summary>
public sealed class WorldTenTimes : World
{
    public override string Measure()
    {
        using var app = TestApp.Start(Options!);
        SetUp();
        // SetUp left a finger on the stick, but nobody walks here.
        Finish(AppDriver.LetGoAsync());
        var megabytes = new List<string>();
        for (var visit = 0; visit < 10; visit++)
        {
            // SetUp has entered already, so the first round only leaves.
            if (visit > 0)
                Enter();
            Finish(Get<MediaRepository>().LiveGameEndAsync(Get<LiveService>().MediaId.Value, default));
            Finish(App.Frame.Until(() => App.Scene.Get<WorldStage>() == null));
            Finish(App.Frame.Delay(2));
            // After a forced collection only what is still referenced counts. Figures that climb
            // from visit to visit mean that something of the world is being kept.
            megabytes.Add($"{GC.GetTotalMemory(forceFullCollection: true) / 1e6:0}");
        }
        TearDown();
        return $"{Name}: {string.Join(' ', megabytes)} MB";
    }
}
