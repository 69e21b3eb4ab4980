/*
 * Checks that what one device of a live sends arrives at the others, and stops arriving when it
 * should. The constructor puts a collab on air for _owner, and tests add devices with Watch. Smile
 * queues a face value at the sender and NextSmile waits for it at a receiver. Pictures, the
 * whiteboard and prizes travel in the same motion stream as additional data, each under its own
 * SarnetAdditionalDataId.
 */
using Engine;
using Google.Protobuf;
using Nobrin.Tesmira.Sarnet;

namespace Tesmira.Features;

/// <summary>Several devices of one live, joined by real servers.</summary>
public sealed class MotionStreamTests : IDisposable
{
    private readonly TestLive _owner = new();
    private readonly string _file = Path.GetTempFileName();

    /// <summary>
    /// xUnit creates a new instance for each test, so each one gets its own live. The tests address
    /// it as media 1, and its limit of 3 leaves room for both guests.
    /// </summary>
    public MotionStreamTests() => _owner.Start(new MediaCreatePost("Hello") { IsCollab = true, GuestsLimit = 3 });

    public void Dispose()
    {
        _owner.Dispose();
        File.Delete(_file);
    }

    [Fact]
    public void A_guests_motion_and_loudness_reach_everybody_and_removing_all_guests_ends_the_collab()
    {
        var ben = _owner.Watch("ben");
        var eva = _owner.Watch("eva");
        var viewer = _owner.Watch("tom");
        TestLive[] all = [_owner, ben, eva, viewer];
        foreach (var guest in new[] { ben, eva })
        {
            // A guest first asks to join and the owner then accepts; the order matters, as there
            // is no request to accept before.
            Assert.True(_owner.App.Finish(guest.Get<CollabApi>().JoinForEditorAsync(1)));
            Assert.True(_owner.App.Finish(_owner.Get<MediaRepository>().AcceptCollabAsync(1, new CollabRequest(guest.Id), default)).Ok);
        }
        Refresh();
        // The slice holds the owner and both guests, but not the viewer, who never joins. Motion
        // is sent only after all three are connected.
        _owner.Until(() => all[..3].All(device => device.Get<CollabSyncService>().WebSocketConnected.CurrentValue));
        // Someone who only watches has no builder for motion of their own.
        Assert.Null(viewer.Get<ElasticMotionSyncService>().GetCurrentAvatarMotionTrackBuilder(viewer.Id));

        Smile(ben, 0.75f);
        Smile(_owner, 0.25f);
        // Different values for the two senders show that their tracks are not mixed up.
        Assert.All([_owner, eva, viewer], device => Assert.Equal(0.75f, NextSmile(device, ben)));
        Assert.All([ben, eva, viewer], device => Assert.Equal(0.25f, NextSmile(device, _owner)));
        ben.SendFromHost("Loudness", "percentage", 40L);
        _owner.Until(() => all.All(device => device.State.GetLoudnessPercentage(ben.Id).Loudness == 40));

        _owner.App.Finish(_owner.Get<MediaRepository>().AllKickCollabAsync(1, default));
        Refresh();
        // A status that was fetched before may arrive later, until the next poll.
        _owner.Until(() =>
            all[..3].All(device => device.Host.Received.Last(received => received.StartsWith("CollabHost")) == "CollabHost/Deactivate")
        );

        void Refresh() => Array.ForEach(all, device => _owner.App.Finish(device.Get<LiveCollab>().UpdateCollabDataAsync(default)));
    }

    [Fact]
    public void Motion_is_delayed_with_the_sound_and_resumes_after_a_reconnection_and_is_never_carried_into_the_next_live()
    {
        var viewer = _owner.Watch("ben");
        var stream = viewer.Get<SarnetMotionSyncService>();
        _owner.ServerCommand("stop");
        // Both ends must be seen as disconnected before the servers return. Otherwise the next
        // wait could pass on the old connection.
        _owner.Until(() => !stream.WebSocketConnected.CurrentValue && !_owner.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        Smile(_owner, 0.3f);
        _owner.ServerCommand("start");
        _owner.Until(() => stream.WebSocketConnected.CurrentValue && _owner.Get<SarnetMotionSyncService>().WebSocketConnected.CurrentValue);
        Smile(_owner, 0.3f);
        Assert.Equal(0.3f, NextSmile(viewer, _owner));

        // A sound buffer of 500 milliseconds delays motion equally: nothing has arrived after 0.45
        // seconds, and the packet is there after 0.55.
        viewer.SendFromHost("AudioPlayer", "milliseconds", 500L, NativeEventInput.Action.NotifyBuffer);
        var packet = SarnetUtil.CreateSendData(new MotionData { AvatarMotionTrackMap = { ["late"] = new() } });
        int Arrived() => stream.MotionDataConsumer.GetOrCreateAvatarMotionTrackConsumer("late")!.DataVersion;
        // A packet that lacks its last byte is not counted, so the version is 1 after both have
        // been received.
        stream.ReceiveRawData(packet.AsSpan(..^1));
        stream.ReceiveRawData(packet);
        _owner.App.Seconds(0.45f);
        Assert.Equal(0, Arrived());
        _owner.App.Seconds(0.1f);
        Assert.Equal(1, Arrived());

        // This packet is still being held back when the sync stops. One second after the restart,
        // well beyond the delay, the version is 0, so neither the packet nor the earlier version
        // was carried over.
        stream.ReceiveRawData(packet);
        stream.StopSync();
        stream.StartSync(viewer.State.OnAirMedia!.SarnetServer.ViewEndpoint);
        _owner.App.Seconds(1);
        Assert.Equal(0, Arrived());
    }

    /// <summary>
    /// The limit is 512,000 bytes inclusive. A file can also fail by its dimensions, or by not
    /// being a picture at all, as with width 0, where it holds only zero bytes.
    /// </summary>
    [Theory]
    [InlineData(40, 512_000, true)]
    [InlineData(40, 512_001, false)]
    [InlineData(5000, 100_000, false)] // 5000 x 1250 pixels in a small file
    [InlineData(0, 100, false)]
    public void A_file_reaches_viewers_when_it_is_a_picture_and_not_too_large(int width, int length, bool arrives)
    {
        var viewer = _owner.Watch("ben");
        var seen = ScreenOf(viewer);
        ScreenOf(_owner);
        viewer.Get<LivePresentationService>().StartSyncPresentationImageForViewer();
        var bytes = new byte[length];
        // The PNG is padded with zeros to the exact length under test, since decoders stop at its
        // end marker. CopyTo throws if the encoded picture is longer than that length.
        if (width > 0)
            new ImageTexture(width, width / 4).Encode(ImageFormat.Png).CopyTo(bytes, 0);
        File.WriteAllBytes(_file, bytes);

        _owner.App.Finish(_owner.Get<ChatService>().SendChatMessageAsync($"/image {_file}", default));
        // Either outcome ends the wait: the picture at the viewer, or a notice for a refused file.
        _owner.Until(() => seen.Owner.Active || App.Scene.Get<NoticeDialog>() != null);
        Assert.Equal(arrives, seen.Owner.Active);
        // A refused picture never enters the owner's outgoing data, so it is not merely hidden at
        // the viewer.
        Assert.Equal(arrives ? 1 : 0, _owner.Get<SarnetMotionSyncService>().MotionDataBuilder.Build().AdditionalTrack.AdditionalDataList.Count);
        if (!arrives)
            return;
        // The picture of 40 x 10 is scaled by 5 to fill the width of the 200 x 200 screen and
        // keeps its shape, which gives 200 x 50.
        Assert.Equal(new Vector2(200, 50), seen.Owner.Rect.SizeDelta);
        _owner.Get<LivePresentationService>().CloseImage();
        _owner.Until(() => !seen.Owner.Active);

        // Sending once more after a stop and a start shows that the viewer's sync can be resumed.
        viewer.Get<LivePresentationService>().StopSyncPresentationImageForViewer();
        viewer.Get<LivePresentationService>().StartSyncPresentationImageForViewer();
        _owner.App.Finish(_owner.Get<ChatService>().SendChatMessageAsync($"/image {_file}", default));
        _owner.Until(() => seen.Owner.Active);
    }

    [Fact]
    public void A_picture_that_loads_after_it_was_closed_is_not_shown()
    {
        var viewer = _owner.Watch("ben");
        var seen = ScreenOf(viewer);
        ScreenOf(_owner);
        viewer.Get<LivePresentationService>().StartSyncPresentationImageForViewer();
        var picture = new ImageTexture(40, 10).Encode(ImageFormat.Png);
        var count = 0;
        var slow = (System.Net.HttpListenerContext?)null;
        using var server = new TinyServer(request =>
        {
            // The first request is answered at once and the second is held open, which creates a
            // load that outlasts the closing of the picture.
            if (++count == 2)
                slow = request;
            else
                TinyServer.Answer(request, 200, picture, "image/png");
        });

        _owner.Get<LivePresentationService>().LoadAndSendImage(server.Address);
        _owner.Until(() => slow is not null);
        _owner.Get<LivePresentationService>().CloseImage();
        var values = viewer.Get<SarnetMotionSyncService>().MotionDataConsumer.AdditionalTrackConsumer;
        // The viewer must know of the closing before the held request is answered; otherwise the
        // picture could rightly appear.
        _owner.Until(() => values.GetAdditionalData(SarnetAdditionalDataId.PresentationImage) is null);
        TinyServer.Answer(slow!, 200, picture, "image/png");
        // Fetching the same address on the viewer gives the late picture time to load, so the
        // check below is not merely too early.
        Assert.True(_owner.App.Finish(viewer.Get<NetworkImageRepository>().GetImageAsync(server.Address, default)).Ok);
        Assert.False(seen.Owner.Active);
    }

    [Fact]
    public void Late_joiners_get_the_whiteboard_and_it_lasts_for_one_live_only()
    {
        var board = _owner.Get<LiveWhiteBoardService>();
        board.StartRestoreWhiteBoard(1);
        board.SendLiveWhiteBoard(new LiveWhiteBoardMessage(new Vector2(12.7f, -3.9f), "Hi"), clearStoredMessage: false);
        var late = _owner.Watch("ben").Get<LiveWhiteBoardService>();
        var seen = (LiveWhiteBoardMessage?)null;
        late.StartSyncLiveWhiteBoard();
        late.OnLiveWhiteBoardMessage.Subscribe(message => seen = message);
        _owner.Until(() => seen is not null);
        // Positions are cut towards zero, not rounded: 12.7 becomes 12 and -3.9 becomes -3.
        Assert.Equal("""{"pos":{"x":12,"y":-3},"mes":"Hi","hideMessage":false}""", seen!.ToJson());

        board.StartRestoreWhiteBoard(1);
        Assert.Equal(seen, board.RestoredWhiteBoardValue.CurrentValue);
        board.CloseBoard(clearStoredMessage: false);
        // Closing sends the message again with HideMessage set instead of removing it.
        _owner.Until(() => seen is { HideMessage: true });

        // The program was restarted, and its board stays closed.
        _owner.Get<SarnetMotionSyncService>().MotionDataBuilder.AdditionalTrackBuilder.RemoveAdditionalData(SarnetAdditionalDataId.LiveWhiteBoard2);
        _owner.Until(() => seen is null);
        // This new service was never given a message, so the "Hi" that it sends as hidden must
        // come from the stored preferences.
        using var again = new LiveWhiteBoardService(_owner.Get<SarnetMotionSyncService>(), _owner.Get<Preference>());
        again.StartRestoreWhiteBoard(1);
        again.CloseBoard(clearStoredMessage: false);
        _owner.Until(() => seen is { HideMessage: true, Mes: "Hi" });
        board.SendLiveWhiteBoard(new LiveWhiteBoardMessage(new Vector2(0, 240), "Left open"), clearStoredMessage: false);
        _owner.Until(() => seen is { Mes: "Left open" });
        board.StartRestoreWhiteBoard(1);
        Assert.Equal(240, board.RestoredWhiteBoardValue.CurrentValue!.Pos.Y);
        // Another media id drops the stored board, and viewers lose the message too.
        board.StartRestoreWhiteBoard(2);
        Assert.Null(board.RestoredWhiteBoardValue.CurrentValue);
        _owner.Until(() => seen is null);
    }

    [Fact]
    public void A_prize_is_hidden_for_viewers_even_when_its_card_is_closed_with_the_room()
    {
        var card = _owner
            .Get<FurnitureGachaService>()
            .ShowGachaResultDialog(new([new(ItemId: 1, Rarity: 2, "Sofa", Priority: 0, FurnitureId: 201)]))!;
        _owner.App.Finish(card.ShowAsync(default));
        // Ann joins after the card was shown, so she must receive the prize as current data and
        // not as a passing event.
        var values = _owner.Watch("ann").Get<SarnetMotionSyncService>().MotionDataConsumer.AdditionalTrackConsumer;
        _owner.Until(() => values.GetAdditionalData(SarnetAdditionalDataId.FurnitureGachaResult) is { Length: > 0 });
        card.Close(); // as the end of its room does
        _owner.Until(() => values.GetAdditionalData(SarnetAdditionalDataId.FurnitureGachaResult) is null);
    }

    [Fact]
    public void A_muted_microphone_is_silent_whatever_the_host_hears()
    {
        var received = new List<int>();
        _owner.State.LoudnessMeterPercentage.Subscribe(received.Add);
        _owner.SendFromHost("Loudness", "percentage", 40L);
        _owner.Get<AppDataHolder>().State.MicMuted = true;
        _owner.App.Frames(2);
        _owner.SendFromHost("Loudness", "percentage", 50L);
        _owner.App.Seconds(1);
        _owner.Get<AppDataHolder>().State.MicMuted = false;
        _owner.App.Frames(2);
        // The host's 50 is not published while muted, and unmuting starts again from 0 instead of
        // the last level.
        Assert.Equal([40, -1, -1, 0], received);
    }

    /// <summary>
    /// Gives the device a 200 x 200 target for pictures, and returns it so that a test can watch
    /// its visibility and size.
    /// </summary>
    private static TextureImage ScreenOf(TestLive device)
    {
        var image = new SceneObject("Screen").Add<TextureImage>();
        image.Owner.Rect.SizeDelta = new Vector2(200, 200);
        device.Get<LivePresentationService>().PresentationImage = image;
        return image;
    }

    /// <summary>
    /// The builder exists only for a device that takes part, so call this for the owner or an
    /// accepted guest.
    /// </summary>
    private static void Smile(TestLive device, float smile) =>
        device
            .Get<ElasticMotionSyncService>()
            .GetCurrentAvatarMotionTrackBuilder(device.Id)!
            .EnqueueAvatarFaceMotion(default, Quaternion.Identity, new Dictionary<string, float> { ["mouthSmile_R"] = smile });

    /// <summary>
    /// The consumer yields null until new face data is there, so this polls until one arrives. The
    /// value is kept inside the condition because asking again might not return it.
    /// </summary>
    private static float NextSmile(TestLive device, TestLive of)
    {
        AvatarMotionData? next = null;
        device.Until(() =>
        {
            next = device.Get<ElasticMotionSyncService>().GetCurrentAvatarMotionTrackConsumer(of.Id)!.GetAvatarFaceMotionData();
            return next is not null;
        });
        return next!.Value.BlendShape.ToDictionary()["mouthSmile_R"];
    }
}
