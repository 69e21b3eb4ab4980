using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

public sealed class RemoteAvatarTests
{
    [Fact]
    public void A_watched_avatar_glides_from_pose_to_pose_and_takes_on_new_looks()
    {
        using var view = new TestView();
        view.Get<AppDataHolder>().LaunchOption = new LaunchOption { Type = "ClientRenderingViewer" };
        view.Router.ResetAvatar();
        view.App.Frames();
        var stream = view.Get<SarnetMotionSyncService>();
        stream.StartSync("ws://127.0.0.1:1/");
        var remote = Engine.App.Scene.GetAll<RemoteAvatarSource>().First();
        var source = remote.AvatarSource;
        remote.Owner.Require<AvatarModerator>().ChangeOwner("anna");
        view.App.Frames();
        var looks = new List<string?>();
        source.OnReloadAvatar().Subscribe(look => looks.Add(look.UserAvatar?.Name));

        Tell(float.NaN, smile: 0);
        for (var turn = 0; turn <= 40; turn += 10)
            Tell(turn, smile: turn * 10);
        var before = source.AvatarRotationY.CurrentValue;
        Assert.InRange(before, 25, 39);
        for (var frame = 0; frame < 10; frame++)
        {
            view.App.Frames();
            Assert.InRange(source.AvatarRotationY.CurrentValue - before, 0, 4);
            before = source.AvatarRotationY.CurrentValue;
        }
        Assert.Equal((40, 0.4f), (before, source.FaceMotion.CurrentValue.Dictionary!["mouthSmile_L"]));

        Tell(0, smile: 0, look: "{");
        Tell(0, smile: 0, look: """{"parts_sets":null}""");
        Tell(0, smile: 0, look: """{"name":"Sunday"}""");
        Assert.Equal(["Sunday"], looks);

        void Tell(float turn, int smile, string? look = null)
        {
            var face = new Types.Face
            {
                Position = new ProtobufVector3(),
                RotaionEuler = new ProtobufVector3(),
                BlendShapes = new Types.FaceBlendShapes { MouthSmileLeft = smile },
            };
            var track = new AvatarMotionTrack { FaceList = { face } };
            track.BodyList.Add(new Types.Body { RotationEuler = new ProtobufVector3 { Y = turn } });
            track.CurrentAvatar = look is null ? null : new Types.Avatar { UserJson = look };
            stream.MotionDataConsumer.Enqueue(new MotionData { AvatarMotionTrackMap = { ["anna"] = track } });
            view.App.Seconds(0.1f);
        }
    }

    [Fact]
    public void An_emote_that_comes_twice_plays_once()
    {
        using var stage = new TestStage();
        var resolver = stage.View.Get<IRemoteAvatarEmoteResolver>();
        var played = new List<int>();
        resolver.OnPlayAvatarEmote.Subscribe(emote => played.Add(emote.AvatarEmoteContainer.AvatarEmote.PartsSetId));
        foreach (var (version, item) in new[] { (5, 1070), (5, 1071), (4, 1072), (6, -1) })
            stage.App.Finish(resolver.PlayGestureEmoteAsync(new AvatarEmoteData(version, item), default));
        resolver.Clear();
        stage.App.Finish(resolver.PlayGestureEmoteAsync(new AvatarEmoteData(6, 1073), default));
        Assert.Equal([1070, 1072, 1073], played);
    }
}
