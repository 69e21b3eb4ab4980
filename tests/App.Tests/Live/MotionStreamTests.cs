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
        var heard = viewer.MotionDataConsumer.GetOrCreateAvatarMotionTrackConsumer("anna")!;

        Smile(0.1f);
        told.SetGestureEmote(new AvatarEmoteData(1, 1070));
        Smile(0.75f);
        Assert.Equal(0.75f, Next());
        Assert.Equal(1070, heard.GetGestureEmote()!.PartsSetId);

        live.Servers("stop");
        live.Until(() => !viewer.WebSocketConnected.CurrentValue && !live.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        live.Servers("start");
        live.Until(() => viewer.WebSocketConnected.CurrentValue && live.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        Smile(0.3f);
        Assert.Equal(0.3f, Next());
        Assert.Null(heard.GetGestureEmote());

        void Smile(float smile) =>
            told.EnqueueAvatarFaceMotion(default, Quaternion.Identity, new Dictionary<string, float> { ["mouthSmile_R"] = smile });

        float Next()
        {
            AvatarMotionData? next = null;
            live.Until(() => (next = heard.GetAvatarFaceMotionData()) is not null);
            return next!.Value.BlendShape.ToDictionary()["mouthSmile_R"];
        }
    }
}
