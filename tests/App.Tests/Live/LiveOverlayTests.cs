/*
 * Checks what a live's overlay shows and where: scores, pictures, comments, whiteboards and gift
 * banners. Most tests load a real template through Start, set the window size and chat mode, add
 * comments with Say, let simulated time pass and then compare rectangles on the screen. Those
 * rectangles have Y growing upwards, so Max.Y is a top edge. StartOverGame and StartStory build on
 * Start for comments over a game, while tests that need servers or injected services use TestView.
 * Sizes and positions are read after a few frames or seconds, once the layout has followed.
 */
using Engine;

namespace Tesmira.Features;

public class LiveOverlayTests
{
    /// <summary>
    /// Scores below 10,000 are written out. Above that, digits after the first decimal are dropped,
    /// not rounded: 10,999 gives 10.9K, and 1,050,000 gives 1.0M, written as 1M. The largest long
    /// is held at 999.9B.
    /// </summary>
    [Theory]
    [InlineData(-5, "-5")]
    [InlineData(999, "999")]
    [InlineData(9_999, "9,999")]
    [InlineData(10_000, "10K")]
    [InlineData(10_999, "10.9K")]
    [InlineData(1_050_000, "1M")]
    [InlineData(2_990_000, "2.9M")]
    [InlineData(999_999_999_999, "999.9B")]
    [InlineData(long.MaxValue, "999.9B")]
    public void A_shortened_score_is_rounded_down(long score, string text)
    {
        using var app = TestApp.Start();
        Assert.Equal(text, LiveWindowRankScoreUIService.FormatRankScore(score));
    }

    [Fact]
    public void The_rank_box_ends_with_the_last_score_even_when_interrupted()
    {
        using var app = Start<LiveControlUiToolKitLayerView>(out var view);
        var box = new LiveWindowRankScoreUIService();
        box.UpdateRankScoreUI(new UserRank(IsAggregating: true), view);
        app.Seconds(1.5f);
        // The aggregating text is under way to the left at this moment, so the first score below
        // interrupts a running animation.
        Assert.True(box.IsUiSideScrollAnimationPlaying() && view.RankScoreLabel.Owner.Rect.Position.X < 0);

        // The second score comes 0.2 seconds after the first. In the end the label must hold
        // 12,345 as 12.3K, fully opaque and back at position zero, with nothing left over from
        // either interrupted step.
        foreach (var score in (long[])[5, 12_345])
        {
            box.UpdateRankScoreUI(new UserRank(score), view);
            app.Seconds(0.2f);
        }
        app.Seconds(5);
        Assert.Equal(("12.3K", 1, default), (view.RankScoreLabel.Text, view.RankScoreLabel.Alpha, view.RankScoreLabel.Owner.Rect.Position));
    }

    [Fact]
    public void A_viewer_without_a_loaded_picture_is_not_shown_with_anothers()
    {
        using var view = TestView.SignIn();
        var servers = new Uri(view.Get<IConfiguration>().AppGatewayServerUrl);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        var wearer = view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Gifts/Wearer")!, canvas.Owner);
        var picture = wearer.Find("Picture")!;
        wearer.Require<WebPicture>().Show(new Uri(servers, "/images/faces/1.png").AbsoluteUri);
        // The first picture has to be visible before the second is asked for; otherwise the check
        // at the end would pass without anything having been hidden.
        view.App.Finish(App.Frame.Until(() => picture.Active));
        view.Servers.Command("fault images/faces/2=500");
        // No frame runs between this call and the check, so Show itself must hide the old picture
        // and not wait for the failed download.
        wearer.Require<WebPicture>().Show(new Uri(servers, "/images/faces/2.png").AbsoluteUri);
        Assert.False(picture.Active);
    }

    [Fact]
    public void A_missing_picture_does_not_hide_other_viewers()
    {
        using var view = TestView.SignIn();
        var servers = new Uri(view.Get<IConfiguration>().AppGatewayServerUrl);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        var portrait = view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/SplitPortrait")!, canvas.Owner);
        view.Servers.Command("fault images/faces/2=500");
        // Not awaited, since the second face can't finish yet and the test itself must move the
        // frames along.
        portrait
            .Require<SplitPortrait>()
            .ShowAsync(new[] { 1, 2 }.Select(face => new Uri(servers, $"/images/faces/{face}.png").AbsoluteUri))
            .Forget();
        view.App.Finish(App.Frame.Until(() => portrait.Find("Tile1")!.Active));
        Assert.False(portrait.Find("Tile2")!.Active);
        // Ends the fault. The second tile then appears without another call of ShowAsync, so the
        // portrait has to keep trying by itself.
        view.Servers.Command("well");
        view.App.Finish(App.Frame.Until(() => portrait.Find("Tile2")!.Active));
    }

    /// <summary>A reached goal has the same standing as no event. Market mode, a switch for screenshots of the app, shows no badge.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_badge_of_an_event_is_hidden_when_the_event_has_ended(bool isMarketMode)
    {
        using var view = new TestView();
        // Set before the overlay and its presenter are created, so that they start in the mode
        // under test.
        view.Get<Preference>().SetBool(PreferenceKey.DebugMarketUiMode, isMarketMode);
        Localizer.Setup("US", "en", deviceUtil: null);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        var overlay = view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Overlay")!, canvas.Owner);
        var controls = overlay.GetBelow<LiveControlUiToolKitLayerView>()!;
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        live.IsClientRendering.Value = true;
        live.BroadcasterEvent.Value = new BroadcasterEvent(EventType: EventType.Achievement);
        live.BroadcasterEventResult.Value = new BroadcasterEventResult();
        view.Get<LiveControlPresenter>()
            .Initialize(overlay.Require<LiveUiToolKitLayerView>(), overlay.GetBelow<StreamingInfoUiToolKitLayerView>()!, controls, controls.Lifetime);
        var badge = overlay.Find("StreamerEvent")!;
        // The badge's own flag is on in both cases. In market mode something above it is off,
        // which is why ActiveInScene differs from Active.
        Assert.True(badge.Active);
        Assert.Equal(!isMarketMode, badge.ActiveInScene);

        // An event without a type counts as no event, and now the badge itself is switched off.
        live.BroadcasterEvent.Value = new BroadcasterEvent();
        Assert.False(badge.Active);
    }

    [Theory]
    [InlineData(ChatUIType.WorldMode, 960, 1080)]
    [InlineData(ChatUIType.TopMode, 1080, 960)]
    public void The_comments_of_a_game_stay_below_the_top_bar_when_the_window_is_resized(ChatUIType mode, int before, int after)
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        App.Screen.SetSize(540, before);
        app.Frames(3);
        chat.SetMode(mode);
        app.Frames(3);
        // Measured only after three frames in the new mode. It is negative, as the comments lie
        // below the top bar.
        var distance = FromTopBar();

        App.Screen.SetSize(540, after);
        app.Frames(3);
        // The last argument is a tolerance because it is a float; a plain 3 would mean decimal
        // places.
        Assert.Equal(distance, FromTopBar(), 3f);

        float FromTopBar() =>
            chat.Owner.Find("Comments")!.Rect.OnScreen().Center.Y - chat.Owner.Parent!.Find("StreamerInfoPanel")!.Rect.OnScreen().Center.Y;
    }

    [Fact]
    public void Consecutive_gifts_share_a_line_and_lines_are_removed_with_their_comments()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        ChatReceiveData[] lines =
        [
            new()
            {
                CommentId = "1",
                ContentType = ChatContentType.System,
                Content = "Welcome",
            },
            new()
            {
                CommentId = "2",
                ContentType = ChatContentType.Gift,
                Nickname = "Ann",
                GiftDetail = new(Id: 1, Comment: "sent a cake"),
            },
            new()
            {
                CommentId = "2b",
                ContentType = ChatContentType.AvatarGift,
                Nickname = "Ann",
                GiftDetail = new(Id: 3, Comment: "sent a star"),
            },
            new()
            {
                CommentId = "3",
                ContentType = ChatContentType.ModerateLog,
                Content = "Hidden",
                CommentOperation = new(OperatorMessage: "By Ben"),
            },
            new()
            {
                CommentId = "4",
                ContentType = ChatContentType.Share,
                Content = "Never shown",
            },
            new()
            {
                CommentId = "5",
                ContentType = ChatContentType.Soft,
                Nickname = "Ben",
                GiftDetail = new(Id: 20, Comment: "sent a card"),
            },
        ];
        Array.ForEach(lines, chat.AddComment);
        // Six comments make four lines: Ann's two gifts share one, whose words are just her name,
        // the log shows the operator's message in place of its content, and the share shows
        // nothing. Ben's soft gift has its text in the words themselves.
        Assert.Equal(
            ["Welcome", "Ann", "By Ben", "Ben sent a card"],
            chat.Owner.FindAll("Words").Select(words => words.Require<LabelElement>().Text)
        );
        // Removal gets all six again, including the share that never had a line and both gifts of
        // the shared one.
        Array.ForEach(lines, chat.RemoveComment);
        Assert.Empty(chat.Owner.FindAll("Words"));
    }

    [Fact]
    public void A_gift_that_is_sent_again_shows_where_a_line_has_room_for_the_last_few()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        chat.SetMode(ChatUIType.WorldMode);
        // The line has room for three gifts, so 1, 2, 3, 4, 1 ends as 3, 4, 1. The repeated gift
        // stands last, where it was sent, and not in its old place.
        foreach (var gift in new[] { 1, 2, 3, 4, 1 })
            chat.AddComment(
                new()
                {
                    ContentType = ChatContentType.Gift,
                    Nickname = "Ann",
                    GiftDetail = new(Id: gift, Comment: "sent it"),
                }
            );
        app.Seconds(1);
        // Cells of gifts may exist without being displayed, hence the filter.
        var shown = chat.Owner.GetAllBelow<ChatCellGift>().Where(static kind => kind.Owner.Require<Element>().IsDisplayed);
        Assert.Equal([3, 4, 1], shown.Select(static kind => kind.GiftId));
    }

    [Theory]
    [InlineData(ChatUIType.WorldMode)]
    [InlineData(ChatUIType.RoomMode)]
    public void Whoever_walks_reads_a_long_comment_whole(ChatUIType mode)
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        App.Screen.SetSize(540, 960);
        chat.SetMode(mode);
        chat.UpdateCommentSize(CommentSize.Type.Small); // the usual one
        Say(chat, "ann", "Hi");
        Say(
            chat,
            "ben",
            "Shall we all walk over to the carousel together and then sit down in the cinema for a film about balloons, "
                + "or would you rather race for the stars, feed the ducks and watch the moon?"
        );
        app.Seconds(2);
        var comment = chat.Owner.GetAllBelow<ChatCell>().Last();
        // Being whole takes both: the text is not shortened, and the bubble's top does not stick
        // out above the list. The 1 allows for rounding.
        Assert.False(comment.IsCut);
        Assert.True(comment.Owner.Find("Bubble")!.Rect.OnScreen().Max.Y <= chat.Owner.Find("Comments")!.Rect.OnScreen().Max.Y + 1);
    }

    [Theory]
    [InlineData(1000, 700)]
    [InlineData(1280, 800)]
    public void In_a_wide_window_the_rooms_camera_leaves_nobody_behind_the_comments(int width, int height)
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        App.Screen.SetSize(width, height);
        chat.SetMode(ChatUIType.RoomMode);
        app.Frames(3);
        // Has a value only once the chat is laid out, so the frames above are needed.
        var comments = chat.PlaceOnScreen!.Value;
        // Free areas are fractions of the window and have to be scaled before they can be
        // compared: in a window 1000 wide, an X of 0.5 becomes 500.
        Assert.All(
            LiveLayout.FreeAreas(new(width, height)),
            free => Assert.False(new Rect(free.X * width, free.Y * height, free.Width * width, free.Height * height).Overlaps(comments))
        );
    }

    [Theory]
    [InlineData(ChatUIType.WorldMode)]
    [InlineData(ChatUIType.RoomMode)]
    public void Whoever_walks_with_keys_in_a_wide_window_reads_five_comments_too(ChatUIType mode)
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        // Placed beside the chat and switched on before the resize, so that the chat finds the
        // room's view when it decides about the stick.
        App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Room/ShowroomView")!.Create(chat.Owner.Parent!).Active = true;
        App.Screen.SetSize(1600, 900);
        chat.SetMode(mode);
        chat.UpdateCommentSize(CommentSize.Type.Small); // the usual one
        for (var i = 0; i < 6; i++)
            Say(chat, $"fan{i}", "Hello");
        app.Seconds(2);
        // Makes sure that this is the case of walking with keys; with a stick on the screen the
        // comments would have another place.
        Assert.True(ChatPlace.IsStickHidden);
        // Cells come oldest first, so of six comments this is the second, fan1. If its top fits
        // into the list, so do the four below it.
        var fifth = chat.Owner.GetAllBelow<ChatCell>().ElementAt(^5);
        Assert.True(fifth.Owner.Find("Bubble")!.Rect.OnScreen().Max.Y <= chat.Owner.Find("Comments")!.Rect.OnScreen().Max.Y);
    }

    [Fact]
    public void A_speakers_words_stay_whole_in_a_games_low_band_whatever_others_write()
    {
        using var app = StartStory(out var chat);
        var speech = string.Concat(Enumerable.Repeat("So I climb out. ", 10));
        Say(chat, "ann", speech);
        for (var i = 0; i < 10; i++)
            Say(chat, "ben", "Really?");
        app.Seconds(2);

        // Single also demands that the label holds the speech unshortened: 10 times 16 characters,
        // 160 in all, with the space at the end.
        var words = chat.Owner.FindAll("Words").Single(words => words.Require<LabelElement>().Text == speech).Rect.OnScreen();
        var band = chat.Owner.Find("Comments")!.Rect.OnScreen();
        Assert.True(band.Min.Y <= words.Min.Y && words.Max.Y <= band.Max.Y, $"{words} is not inside {band}.");
    }

    [Fact]
    public void A_speech_that_has_no_room_ends_below_the_title_with_its_latest_words_whole()
    {
        using var app = StartStory(out var chat);
        Say(chat, "ben", "And the rope?");
        Say(chat, "ann", "I skip rope to entertain the camels, and the whole caravan laughs.");
        Say(chat, "ann", string.Concat(Enumerable.Repeat("So I climb out. ", 8)));
        app.Seconds(2);

        var top = chat.Owner.Find("Comments")!.Rect.OnScreen().Max.Y;
        // The list may grow upwards for the speech, but its top edge must stay at or below the
        // lower edge of the title.
        Assert.True(top <= chat.Owner.Parent!.Find("StreamerInfoPanel")!.Rect.OnScreen().Min.Y);
        var lines = chat.Owner.GetAllBelow<ChatCell>().ToList();
        Assert.True(lines[^1].IsDrawn);
        // Works in both directions: a line whose bubble fits under the top edge is drawn, and one
        // that sticks out by more than 1 is left out entirely instead of being cut.
        Assert.All(lines, line => Assert.Equal(line.Owner.Find("Bubble")!.Rect.OnScreen().Max.Y <= top + 1, line.IsDrawn));
    }

    [Fact]
    public void In_a_discussion_the_comments_take_the_largest_free_part_of_a_game_and_leave_it_for_the_vote()
    {
        using var app = StartOverGame(out var chat);
        // Without something of the game on the screen there would be nothing for the comments to
        // find free space around.
        ShowSignOfGame();
        app.Seconds(2);
        var list = chat.Owner.Find("Comments")!.Rect;
        var usual = list.OnScreen();

        chat.Place.IsDiscussion = true;
        app.Seconds(2);
        Assert.True(list.OnScreen().Height > 2 * usual.Height);
        chat.Place.IsDiscussion = false;
        app.Seconds(2);
        // Compared without tolerance: after the discussion the list must return to exactly the
        // rectangle it had, or it would creep with each vote.
        Assert.Equal(usual, list.OnScreen());
    }

    [Fact]
    public void A_new_comment_over_a_game_brings_back_none_that_are_minutes_old()
    {
        using var app = StartOverGame(out var chat);
        Say(chat, "ann", "Hello");
        app.Seconds(70);
        Say(chat, "ben", "Hi");
        app.Seconds(2);
        // Looks at drawn lines because the old cell may still be there. Ann's comment is over 70
        // seconds old and must stay hidden although a new one wakes the list.
        Assert.Equal(["Hi"], chat.Owner.GetAllBelow<ChatCell>().Where(static line => line.IsDrawn).Select(static line => line.Data.Content));
    }

    [Fact]
    public void Who_comes_late_sees_no_half_comment_over_a_game()
    {
        using var app = StartOverGame(out var chat);
        for (var i = 0; i < 6; i++)
            Say(chat, "ann", "Hello");
        app.Seconds(2);
        var lines = chat.Owner.GetAllBelow<ChatCell>().ToList();
        // Six comments must be too many for the band, or the next check would not meet a hidden
        // one.
        Assert.Contains(lines, static line => !line.IsDrawn);
        // Alpha has to be exactly 1 or 0; anything between would be a comment caught halfway
        // through fading.
        Assert.All(lines, static line => Assert.Equal(line.IsDrawn ? 1 : 0, line.Owner.Require<CanvasGroup>().Alpha));
    }

    [Fact]
    public void Comments_on_the_game_before_do_not_come_back_in_the_next()
    {
        using var app = StartOverGame(out var chat);
        Say(chat, "ann", "A hair dryer?");
        app.Seconds(15);
        // The change of HasClues marks the next game. Ann's comment is only 27 seconds old at the
        // check, so it is this change, not its age alone, that has to keep it away.
        chat.HasClues = true;
        app.Seconds(10);
        Say(chat, "ben", "You are the wolf");
        app.Seconds(2);
        Assert.Equal(
            ["You are the wolf"],
            chat.Owner.GetAllBelow<ChatCell>().Where(static line => line.IsDrawn).Select(static line => line.Data.Content)
        );
    }

    [Fact]
    public void Over_a_game_a_long_comment_stays_open_while_others_write_and_covers_only_what_is_above_the_comments()
    {
        using var app = StartOverGame(out var chat);
        Say(chat, "ann", string.Concat(Enumerable.Repeat("So I climb out. ", 12)));
        for (var i = 0; i < 10; i++)
            Say(chat, "ben", "Really?");
        app.Seconds(2);
        var list = chat.Owner.Find("Comments")!.Rect;
        // Taken before scrolling and opening, as the bottom edge of the list must still be here at
        // the end.
        var usual = list.OnScreen();
        var latest = chat.Owner.GetAllBelow<ChatCell>().Last().Owner.Find("Bubble")!.Rect.OnScreen().Center;
        // Dragging down brings the older lines into view, so that Ann's long comment at the start
        // of the list can be tapped.
        app.Drag(latest, latest - new Vector2(0, 800));
        app.Seconds(6);

        var comment = chat.Owner.GetBelow<ChatCell>()!.Owner;
        app.Tap(comment.Find("Bubble")!.Rect.OnScreen().Center);
        Say(chat, "ben", "Really!");
        app.Seconds(2);
        // The bottom edge stays and the opened comment fills the list from edge to edge, so the
        // list grows upwards only and Ben's new comment does not push it away.
        Assert.Equal(usual.Min.Y, list.OnScreen().Min.Y, 2f);
        Assert.Equal(comment.Rect.OnScreen().Max.Y, list.OnScreen().Max.Y, 2f);
        Assert.Equal(comment.Rect.OnScreen().Min.Y, list.OnScreen().Min.Y, 2f);
    }

    [Fact]
    public void Over_a_game_an_opened_comment_that_is_forgotten_makes_way_for_later_ones()
    {
        using var app = StartOverGame(out var chat);
        Say(chat, "ann", string.Concat(Enumerable.Repeat("So I climb out. ", 12)));
        app.Seconds(2);
        app.Tap(chat.Owner.GetBelow<ChatCell>()!.Owner.Find("Bubble")!.Rect.OnScreen().Center);
        Say(chat, "ben", "Really!");
        app.Seconds(2);
        var band = chat.Owner.Find("Comments")!.Rect;
        var answer = chat.Owner.GetAllBelow<ChatCell>().Last().Owner.Rect;
        // While Ann's comment is open, Ben's answer lies wholly below the band, out of sight.
        Assert.True(answer.OnScreen().Max.Y <= band.OnScreen().Min.Y + 1);
        // Nobody touches the chat for 30 seconds. That closes the opened comment, and the answer's
        // lower edge must be back inside the band.
        app.Seconds(30);
        Assert.True(answer.OnScreen().Min.Y >= band.OnScreen().Min.Y - 1);
    }

    /// <summary>Its row is as wide as the chat. The engine sees to it that the wheel scrolls the list there, too.</summary>
    [Fact]
    public void Beside_the_bubble_of_a_comment_a_tap_reaches_what_is_behind()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        Say(chat, "ann", "Hi");
        app.Seconds(2);
        var bubble = chat.Owner.GetBelow<ChatCell>()!.Owner.Find("Bubble")!.Rect.OnScreen();
        Assert.NotEmpty(HitsAt(bubble.Center));
        // The point is at the same height but 20 to the right of the bubble, still within the row.
        // No hit at all means that a tap goes on to what lies behind the chat.
        Assert.Empty(HitsAt(bubble.Center with { X = bubble.Max.X + 20 }));

        static List<SceneObject> HitsAt(Vector2 point)
        {
            List<SceneObject> hits = [];
            App.Ui.Hit(point, hits);
            return hits;
        }
    }

    /// <summary>Viewers don't see an empty one either.</summary>
    [Theory]
    [InlineData("Over here", "FFFFFFFF")]
    [InlineData("", "00000000")]
    public void Photos_show_a_written_whiteboard_without_its_handle(string text, string color)
    {
        using var app = Start<LiveWhiteBoardView>(out var board, "WhiteBoard");
        // The photo is taken through a camera, so the interface needs one of its own to appear in
        // it.
        App.Ui.Camera = new SceneObject("Interface").Add<Camera>();
        board.ToggleWhiteBoard();
        // An empty text takes the same path as a written one; only the expected colour differs.
        board.SetMessageSender(new LiveWhiteBoardMessage(Vector2.Zero, text));
        using var photo = new ScreenCapture(App.Screen.Width, App.Screen.Height, ScreenshotService.ScreenshotCullingMaskSettings.Mask);
        app.Frames(2);
        var picture = new ImageTexture(photo.Width, photo.Height);
        photo.Read(picture.Pixels);

        // FFFFFFFF is opaque white, the board itself, and 00000000 is a pixel where nothing was
        // drawn. The handle must be missing in both cases.
        Assert.Equal(color, ColorBeside("WhiteBoardField"));
        Assert.Equal("00000000", ColorBeside("WhiteBoardHandle"));

        // Left of the text, and of the grip.
        string ColorBeside(string part)
        {
            // Reads the middle row, where a board at position zero stands, 4 pixels in from the
            // part's left edge. A pixel takes 4 bytes: for a photo of 540 by 960 and x = 100, the
            // offset is (480 * 540 + 100) * 4 = 1,037,200.
            var x = (int)board.Owner.Find(part)!.Rect.OnScreen().Min.X + 4;
            return Convert.ToHexString(picture.Pixels.Slice((photo.Height / 2 * photo.Width + x) * 4, 4));
        }
    }

    [Fact]
    public void A_whiteboard_at_the_edge_of_a_wide_window_is_fully_visible_in_a_narrow_one()
    {
        using var app = Start<ReceivedWhiteBoardView>(out var board, "ReceivedWhiteBoard");
        // Positions count from the middle of the canvas, whose reference width is 375, so 580 is
        // far outside to the right.
        board.SetMessageReceiver(new LiveWhiteBoardMessage(new Vector2(580, -20), "Over here"));
        var window = board.Owner.Parent!.Rect.OnScreen();
        // The right edge must end up inside the window but still in its right half: the board is
        // moved only as far as needed. Its height does not change.
        Assert.InRange(board.Owner.Rect.OnScreen().Max.X, window.Center.X, window.Max.X);
        Assert.Equal(-20, board.Owner.Rect.Position.Y);
    }

    [Theory]
    [InlineData(-20, "Over here")]
    [InlineData(215, "Close below the title: tea party tonight at midnight, bring a friend and a cup, everybody come!")]
    public void Viewers_see_the_whiteboard_where_it_stands_in_its_owners_window(float y, string text)
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        var canvas = chat.Owner.GetAbove<Canvas>()!.Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/ReceivedWhiteBoard")!.Create(canvas).Require<ReceivedWhiteBoardView>();
        var position = new Vector2(-20, y);
        board.SetMessageReceiver(new LiveWhiteBoardMessage(position, text));
        // Comments arrive as well, since they might push the board away.
        for (var i = 0; i < 3; i++)
            Say(chat, "Ann", "Where?");
        app.Seconds(4);
        Assert.Equal(position.Y, board.Owner.Rect.Position.Y);
        // The board may give way to the right by up to 20, so from -20 to at most 0, and not at
        // all to the left or in height.
        Assert.InRange(board.Owner.Rect.Position.X - position.X, 0, 20);
    }

    [Fact]
    public void A_viewers_whiteboard_leaves_the_place_of_the_next_comment_free_before_it_comes_and_then_stays()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        var canvas = chat.Owner.GetAbove<Canvas>()!.Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/ReceivedWhiteBoard")!.Create(canvas).Require<ReceivedWhiteBoardView>();
        board.SetMessageReceiver(new LiveWhiteBoardMessage(new Vector2(-20, -220), "Over here"));
        app.Seconds(2);
        var place = board.Owner.Rect.OnScreen();
        // Checked before any comment exists: the board gives way to the place where one will come,
        // so that it need not jump when it does.
        Assert.False(place.Overlaps(chat.PlaceOfNext!.Value));
        for (var i = 0; i < 10; i++)
            Say(chat, "Ann", "Where?");
        app.Seconds(4);
        // Ten comments later the board stands exactly where it stood, even though the place of the
        // next comment was worked out anew.
        Assert.Equal(place, board.Owner.Rect.OnScreen());
        Assert.False(place.Overlaps(chat.PlaceOfNext!.Value));
    }

    [Fact]
    public void A_viewers_whiteboard_leaves_the_field_for_comments_free()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        var canvas = chat.Owner.GetAbove<Canvas>()!.Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/ReceivedWhiteBoard")!.Create(canvas).Require<ReceivedWhiteBoardView>();
        var field = chat.Owner.Find("CommentInputField")!.Rect.OnScreen();
        // Turns the middle of the field into a board position: from screen to canvas units, then
        // less the canvas middle, from which positions count. The board is thus aimed right at the
        // field and has to move.
        board.SetMessageReceiver(new LiveWhiteBoardMessage(canvas.Rect.FromScreen(field.Center) - canvas.Rect.Area.Center, "Over here"));
        app.Seconds(2);
        Assert.False(board.Owner.Rect.OnScreen().Overlaps(field));
    }

    /// <summary>Its owner has a wide window, where the title is farther away.</summary>
    [Fact]
    public void The_whiteboard_stays_clear_of_the_title_and_holds_still_under_a_sheet()
    {
        using var app = Start<ChatUiToolKitLayerView>(out var chat);
        var canvas = chat.Owner.GetAbove<Canvas>()!.Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/ReceivedWhiteBoard")!.Create(canvas).Require<ReceivedWhiteBoardView>();
        var message = new LiveWhiteBoardMessage(new Vector2(-400, 300), "Over here");
        board.SetMessageReceiver(message);
        app.Seconds(2);
        var position = board.Owner.Rect.Position;
        Assert.True(board.Owner.Rect.OnScreen().Max.Y < chat.Owner.Parent!.Find("StreamerInfoPanel")!.Rect.OnScreen().Min.Y);

        // A canvas on the panel layer with a button twice the size of the screen covers the whole
        // overlay. The board must not try to dodge it.
        var sheet = new SceneObject("Sheet").Add<Canvas>();
        sheet.Layer = UiLayer.Panel;
        var button = App.Assets.Load<ObjectTemplate>("Look/GlassIconButton")!.Create(sheet.Owner);
        button.Rect.SizeDelta = new Vector2(App.Screen.Width, App.Screen.Height) * 2;
        app.Seconds(3);
        // The same message again makes the board find its place once more, now under the sheet,
        // and the result has to be the same.
        board.SetMessageReceiver(message);
        Assert.Equal(position, board.Owner.Rect.Position);
    }

    [Fact]
    public void The_longest_text_on_a_whiteboard_leaves_most_of_the_window_free()
    {
        using var app = Start<ReceivedWhiteBoardView>(out var board, "ReceivedWhiteBoard");
        // 31 words of 7 letters and 30 spaces make 247 characters.
        var text = string.Join(' ', Enumerable.Repeat("message", 31));
        board.SetMessageReceiver(new LiveWhiteBoardMessage(Vector2.Zero, text));
        app.Frames();
        var label = board.InputField.Label;
        // The three checks hold each other in place: the board may take a quarter of the window's
        // height, yet the text must fit into it, and not by shrinking below 14 on the screen.
        Assert.InRange(board.Owner.Rect.OnScreen().Height, 0, App.Screen.Height / 4f);
        Assert.True(label.Layout.Size.Y <= label.Owner.Rect.Area.Height + 0.1f, "The text is higher than the board.");
        Assert.True(label.Size * board.Owner.LocalScale.X >= 14, "Its letters are smaller than those of comments.");
    }

    [Theory]
    [InlineData(-1, 1)]
    [InlineData(1, 1)]
    [InlineData(1, -1)]
    public void A_whiteboard_in_a_corner_can_still_be_moved_and_closed(int x, int y)
    {
        using var app = Start<LiveWhiteBoardView>(out var board, "WhiteBoard");
        // A long text makes the board large, which is the hard case for keeping both its handle
        // and its close button in the window.
        board.InputField.Text = string.Join(' ', Enumerable.Repeat("A long message", 12));
        board.ToggleWhiteBoard();
        app.Frames();
        var grip = board.Owner.Find("WhiteBoardHandle")!.Rect.OnScreen().Center;
        // Pulls the grip 500 both sideways and up or down, towards a corner.
        app.Drag(grip, grip + new Vector2(x, y) * 500);
        var window = board.Owner.Parent!.Rect.OnScreen();
        // The centres are what counts: a board that is partly outside can still be dragged back or
        // closed.
        Assert.True(window.Contains(board.Owner.Find("WhiteBoardHandle")!.Rect.OnScreen().Center));
        Assert.True(window.Contains(board.CloseButton.Owner.Rect.OnScreen().Center));
    }

    /// <summary>
    /// Adds a viewer's comment under a fresh id, so equal texts stay separate comments. The name
    /// also serves as the id of the person, which is what makes Ann the speaker in StartStory.
    /// </summary>
    private static void Say(ChatUiToolKitLayerView chat, string who, string what) =>
        chat.AddComment(
            new()
            {
                CommentId = $"{Guid.NewGuid()}",
                ContentType = ChatContentType.Viewer,
                PumloId = who,
                Nickname = who,
                Content = what,
            }
        );

    /// <summary>
    /// Puts a card on the game's layer, so that the chat has something to keep clear of. A window
    /// of 540 by 960 is about 1.44 times the reference size in both directions, so the card keeps
    /// its proportions there.
    /// </summary>
    private static SceneObject ShowSignOfGame()
    {
        var game = new SceneObject("Game").Add<Canvas>();
        game.Layer = UiLayer.Game;
        game.ReferenceSize = new Vector2(375, 667);
        var card = new SceneObject("Score", game.Owner).Add<Image>().Owner;
        card.Rect.SizeDelta = new Vector2(300, 150);
        return card;
    }

    /// <summary>
    /// Size and mode are set before any comment is added. The caller owns the returned app and has
    /// to dispose of it.
    /// </summary>
    private static TestApp StartOverGame(out ChatUiToolKitLayerView chat)
    {
        var app = Start(out chat);
        App.Screen.SetSize(540, 960);
        chat.SetMode(ChatUIType.TopMode);
        return app;
    }

    /// <summary>Over a game in which it is Ann's turn to tell something.</summary>
    private static TestApp StartStory(out ChatUiToolKitLayerView chat)
    {
        // The clues are set before the first comment, as a later change would count as the next
        // game and hide what was said.
        var app = StartOverGame(out chat);
        chat.HasClues = true;
        ShowSignOfGame();
        chat.Speaker = "ann";
        return app;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Between_a_panel_and_the_title_the_banners_of_gifts_leave_room_for_faces(bool hasGuests)
    {
        using var app = Start<GiftHighlightUiToolKitLayerView>(out var banners);
        App.Screen.SetSize(540, 960);
        banners.MoveBelowComments(ChatUIType.BottomMode, isInRoom: false, isOverGame: false);
        banners.KeepBelowFaces(hasGuests);
        app.Frames(2);
        // The lane without a panel, for comparison at the end; it already takes the faces of
        // guests into account.
        var usual = banners.UsualLaneOnScreen;

        var panel = banners.Owner.Parent!.Find("BottomMenu")!;
        // The stage area gets its size before the panel is switched on, so the banners meet a
        // panel of known height.
        panel.Find("StageArea")!.Rect.SetSize(new Vector2(200, 100));
        panel.Active = true;
        app.Frames(3);
        var top = StageArea.Panel.Max.Y;
        // With the panel open, the lane lies directly above it, at most 20 higher.
        Assert.InRange(banners.UsualLaneOnScreen.Y, top, top + 20);
        var title = App.Scene.Get<StreamingInfoUiToolKitLayerView>()!.Owner.Rect.OnScreen();
        // The second lane may cover the title here: between panel and title there is too little
        // room for both lanes and the faces.
        Assert.True(banners.Owner.Find("GiftHighlightLane2")!.Rect.OnScreen().Overlaps(title));

        panel.Active = false;
        app.Frames(2);
        // Closing the panel has to undo the move completely, with and without guests.
        Assert.Equal(usual, banners.UsualLaneOnScreen);
    }

    /// <summary>
    /// Starts an app and creates a template from the live folder on a canvas of 375 by 667, then
    /// returns the wanted view in it. The template must contain a T. Inactive objects are searched
    /// too, because a whiteboard may start hidden. Country and language are fixed so that texts do
    /// not depend on the machine, and one frame passes so that the first layout exists. The caller
    /// disposes of the app.
    /// </summary>
    private static TestApp Start<T>(out T view, string template = "Overlay")
        where T : Component
    {
        var app = TestApp.Start(AppSetup.MakeOptions(typeof(T).Assembly));
        Localizer.Setup("US", "en", deviceUtil: null);
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        view = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/" + template)!.Create(canvas.Owner).GetBelow<T>(inactiveToo: true)!;
        app.Frames();
        return app;
    }
}
