/*
 * Feeds remote avatars with poses, looks and emotes, among them broken ones that must not spoil
 * what comes later. The first test queues MotionData at the sync service and lets frames carry it
 * to the avatar of the matching owner. The second leaves the service out: it fills a track
 * consumer and has the source read it through Update. The third calls the emote resolver alone.
 */
using Nobrin.Tesmira.Sarnet;
using Types = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types;

namespace Tesmira.Features;

public sealed class RemoteAvatarTests
{
    [Fact]
    public void A_remote_avatar_interpolates_between_poses_and_applies_new_looks()
    {
        using var view = new TestView();
        view.Get<AppDataHolder>().LaunchOption = new LaunchOption { Type = "ClientRenderingViewer" };
        view.Router.ResetAvatar();
        view.App.Frames();
        var stream = view.Get<SarnetMotionSyncService>();
        stream.StartSync("ws://127.0.0.1:1/");
        var remote = Engine.App.Scene.GetAll<RemoteAvatarSource>().First();
        var source = remote.AvatarSource;
        // Receive files its tracks under "anna", so the avatar must belong to that owner to get
        // them.
        remote.Owner.Require<AvatarModerator>().ChangeOwner("anna");
        view.App.Frames();
        var looks = new List<string?>();
        source.OnReloadAvatar().Subscribe(look => looks.Add(look.UserAvatar?.Name));

        // A turn that is not a number comes first: if it entered the interpolation, the range
        // checks below would fail.
        Receive(float.NaN, smile: 0);
        for (var turn = 0; turn <= 40; turn += 10)
            Receive(turn, smile: turn * 10);
        // The poses come 0.1 s and 10 degrees apart. The shown turn trails behind the newest, so
        // it is still short of 40 here, then moves on by at most 4 degrees a frame and never back.
        var before = source.AvatarRotationY.CurrentValue;
        Assert.InRange(before, 25, 39);
        for (var frame = 0; frame < 10; frame++)
        {
            view.App.Frames();
            Assert.InRange(source.AvatarRotationY.CurrentValue - before, 0, 4);
            before = source.AvatarRotationY.CurrentValue;
        }
        // Blend shapes travel as whole thousandths: the last smile of 400 arrives as 0.4.
        Assert.Equal((40, 0.4f), (before, source.FaceMotion.CurrentValue.Dictionary!["mouthSmile_L"]));

        // Text that does not parse and a parts list of null are dropped without a report. A look
        // with nothing but a name is taken, which also shows that the stream survived the other
        // two.
        Receive(0, smile: 0, look: "{");
        Receive(0, smile: 0, look: """{"parts_sets":null}""");
        Receive(0, smile: 0, look: """{"name":"Sunday"}""");
        Assert.Equal(["Sunday"], looks);

        void Receive(float turn, int smile, string? look = null)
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
    public void A_streamed_look_with_nulls_or_invalid_numbers_is_harmless()
    {
        using var stage = new TestStage();
        stage.Wear(Original.F001);
        using var source = stage.View.Get<SarnetAvatarSource.Factory>().Create();
        stage.Avatar.SetSource(source);
        var track = new AvatarMotionTrackConsumer();
        var usual = TestStage.LookOf(Original.F001);
        var taken = 0;
        source.OnReloadAvatar().Subscribe(_ => taken++);
        UserAvatar Each(Func<UserAvatarPartsSet, UserAvatarPartsSet> change) => usual with { PartsSets = [.. usual.PartsSets.Select(change)] };
        static Types.Avatar Text(string json) => new() { UserJson = json };
        static Types.Avatar Json(UserAvatar look) => Text(System.Text.Json.JsonSerializer.Serialize(look));
        // NaN has to travel as protobuf, because System.Text.Json refuses to write it by default.
        // In the JSON rows 1e39 does a similar job, as it is beyond the largest float of about
        // 3.4e38.
        static Types.Avatar Bytes(UserAvatar look) => new() { UserBytes = Google.Protobuf.MessageExtensions.ToByteString(look.ToProtobuf()) };

        (Types.Avatar Look, bool IsTaken)[] looks =
        [
            (Text("null"), false),
            (Text("""{"parts_sets":[null]}"""), false),
            (Text("""{"tall":1e39}"""), false),
            (Bytes(usual with { Tall = float.NaN }), false),
            (Bytes(usual with { BustSize = float.NaN }), false),
            (Bytes(Each(worn => worn with { Scale = float.NaN })), false),
            (Json(usual with { PartsSets = [.. Enumerable.Repeat(usual.PartsSets[0], 5000)] }), false),
            (Text("""{"name":null,"base_body":null,"skincolor":null,"skinHexColor1":null,"parts_sets":[{"id":-1}]}"""), true),
            (Json(Each(worn => worn with { Texture = null, Color1 = null, GestureEmoteIndex = null })), true),
            (
                Json(
                    Each(worn => worn with { Texture = "../x", Color1 = "#zz", Scale = 9e5f }) with
                    {
                        Tall = 9e5f,
                        BustSize = -9e5f,
                        SkinColor = "x",
                    }
                ),
                true
            ),
            (Json(usual with { PartsSets = [.. usual.PartsSets, .. usual.PartsSets, .. TestStage.LookOf(Original.M001).PartsSets] }), true),
            (Json(usual), true),
        ];
        // The rows share one source and one avatar, so each look that is taken also proves that
        // the refused ones before it did no lasting harm. The usual look stays last, because the
        // check after the loop needs a character.
        foreach (var (look, isTaken) in looks)
        {
            taken = 0;
            track.Enqueue(new AvatarMotionTrack { CurrentAvatar = look });
            source.Update(track);
            stage.App.Finish(stage.Avatar.WaitLoadAsync(default));
            stage.App.Frames(3);
            // The look is on both sides only so that a failure names the row.
            Assert.Equal((look, isTaken), (look, taken == 1));
            // A look without a head shows nobody, until the next one comes.
            Assert.All(stage.Avatar.CharacterView?.Transform.SelfAndBelow() ?? [], bone => Assert.InRange(bone.Position.Length(), 0, 10));
        }
        Assert.NotNull(stage.Avatar.CharacterView);
    }

    [Fact]
    public void An_emote_that_is_received_twice_plays_once()
    {
        using var stage = new TestStage();
        var resolver = stage.View.Get<RemoteAvatarEmoteResolver>();
        var played = new List<int>();
        resolver.OnPlayAvatarEmote.Subscribe(emote => played.Add(emote.AvatarEmoteContainer.AvatarEmote.PartsSetId));
        // The second 5 repeats a version and is dropped. The 4 is lower but still plays, so a
        // version need not grow. Item -1 plays nothing.
        foreach (var (version, item) in new[] { (5, 1070), (5, 1071), (4, 1072), (6, -1) })
            stage.App.Finish(resolver.PlayGestureEmoteAsync(new AvatarEmoteData(version, item), default));
        resolver.Clear();
        // Version 6 was already seen with item -1, and after Clear it plays.
        stage.App.Finish(resolver.PlayGestureEmoteAsync(new AvatarEmoteData(6, 1073), default));
        Assert.Equal([1070, 1072, 1073], played);
    }
}
