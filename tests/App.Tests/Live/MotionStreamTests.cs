namespace Tesmira.Features;

public class MotionStreamTests
{
    [Fact]
    public void Who_watches_gets_the_newest_pose_and_hears_of_each_emote_once_also_after_the_network_was_away()
    {
        using var live = new TestLive();
        live.Start("Hello");
        using var viewer = live.Watch();
        var told = live.Get<ElasticMotionSyncService>().GetCurrentAvatarMotionTrackBuilder("anna")!;
        var heard = new ElasticMotionSyncService(viewer).GetCurrentAvatarMotionTrackConsumer("anna")!;

        Smile(0.1f);
        told.SetGestureEmote(new AvatarEmoteData(1, 1070));
        live.Get<SarnetMotionSyncService>().MotionDataBuilder.EnqueueCameraMotion(new Vector3(0, 1.2f, -2), new Vector3(7, 0, 0));
        Smile(0.75f);
        var face = Next();
        Assert.Equal((0.75f, 0, 0.1f), (Weight(face, "mouthSmile_R"), Weight(face, "jawOpen"), face.Position.X));
        Assert.Equal(20, face.Euler.Y, 0.01f);
        Assert.Equal((-2, 7), (viewer.MotionDataConsumer.Camera!.Position.Z, viewer.MotionDataConsumer.Camera.RotationEuler.X));
        Assert.Equal((-30, 1070), (heard.GetAvatarBodyMotionData()!.Value.Euler.Y, heard.GetGestureEmote()!.PartsSetId));

        live.Servers("stop");
        live.Until(() => !viewer.WebSocketConnected.CurrentValue && !live.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        live.Servers("start");
        live.Until(() => viewer.WebSocketConnected.CurrentValue && live.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        Smile(0.3f);
        Assert.Equal(0.3f, Weight(Next(), "mouthSmile_R"));
        Assert.Null(heard.GetGestureEmote());

        void Smile(float smile)
        {
            var shapes = new Dictionary<string, float> { ["mouthSmile_R"] = smile };
            told.EnqueueAvatarFaceMotion(new Vector3(0.1f, 0, 0), Rotations.FromAngles(10, 20, 90), shapes);
            told.EnqueueAvatarRootRotY(-30);
        }

        static float Weight(AvatarMotionData face, string name) => face.BlendShape.ToDictionary()[name];

        AvatarMotionData Next()
        {
            AvatarMotionData? next = null;
            live.Until(() => (next = heard.GetAvatarFaceMotionData()) is not null);
            return next!.Value;
        }
    }

    [Fact]
    public void Who_watches_is_told_when_nothing_comes_any_more()
    {
        using var live = new TestLive();
        live.Start("Hello");
        using var viewer = live.Watch();
        var isSilent = false;
        viewer.OnSilence.Subscribe(_ => isSilent = true);
        live.Get<SarnetMotionSyncService>().StopSync();
        live.Until(() => isSilent);
    }
}
