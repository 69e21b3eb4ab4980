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
        var source = Engine.App.Scene.GetAll<RemoteAvatarSource>().Single();
        source.Owner.Require<AvatarModerator>().ChangeOwner("anna");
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
}
