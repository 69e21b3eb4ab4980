/*
 * Drives the real chat view against a test server and checks what people can read, tap and scroll.
 * The constructor starts a live, puts the chat prefab on a canvas and connects it through its
 * presenter, so each test begins with a working chat. Comments come from other people through Say
 * and Flood, from the user through Write, or straight into the view through AddComment. Time
 * passes only as the tests run the app, so they wait with Until for what the server delivers and
 * with Seconds or Frames for fading and layout.
 */
using Engine;

namespace Tesmira.Features;

public sealed class ChatTests : IDisposable
{
    private readonly TestLive _live = new();
    private readonly ChatUiToolKitLayerView _chat;

    public ChatTests()
    {
        // The live has to be on air before the presenter connects the view to it.
        _live.Start("Hello");
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        // Taps and drags use screen positions, so the layout needs a fixed size to be repeatable.
        canvas.ReferenceSize = new Vector2(375, 667);
        var template = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Chat")!;
        _chat = _live.Get<Container>().Instantiate(template, canvas.Owner).Require<ChatUiToolKitLayerView>();
        _live.Get<ChatPresenter>().Initialize(_chat, _chat.Lifetime);
    }

    /// <summary>
    /// Searches the scene anew at each use and gives the lines from oldest to newest. An index may
    /// therefore mean another line once comments have been added or trimmed; keep the ChatCell
    /// itself to follow one line.
    /// </summary>
    private IEnumerable<ChatCell> Lines => _chat.Owner.GetAllBelow<ChatCell>();

    /// <summary>What people say; the program greets its user first.</summary>
    private IEnumerable<string> Texts =>
        Lines.Select(line => line.Data).Where(data => data.ContentType != ChatContentType.System).Select(data => data.Content);

    [Fact]
    public void Everybody_reads_each_comment_once_even_after_a_reconnection()
    {
        var ben = _live.RepositoryOf("ben");
        Say(ben, "First");
        Write("Second");
        _live.Until(() => Texts.Count() == 2);

        // A status that is requested while the servers stop would be lost, and the user would see an error.
        _live.State.StopMediaPolling();
        _live.ServerCommand("stop");
        // Set while the servers are down, so that the chat finds no working comment connection
        // when they return and "Missed" really is said in its absence.
        _live.ServerCommand("fault comments/=500");
        _live.ServerCommand("start");
        // The first calls after the cut may still take a pooled connection that is dead.
        Assert.Contains(Enumerable.Range(0, 5), _ => _live.App.Finish(ben.LiveCommentAsync("Missed", 1, default)).Ok);
        // The attempts above end with the first success, so "Missed" is posted once. Reconnecting
        // keeps failing during these seconds.
        _live.App.Seconds(2);
        _live.ServerCommand("well");
        _live.Until(() => Texts.Contains("Missed"));
        Say(ben, "Last");
        _live.Until(() => Texts.Contains("Last"));

        // Comparing the whole list catches a comment that is lost, doubled or out of order after
        // the reconnection.
        Assert.Equal(["First", "Second", "Missed", "Last"], Texts);
        Assert.Empty(_live.Errors);
    }

    [Fact]
    public void A_comment_that_fails_to_be_sent_returns_to_the_input_field()
    {
        _live.ServerCommand("fault live/comment=500");
        Write("Precious");
        _live.Until(() => _live.Errors.Count > 0);
        Assert.Equal("Precious", _chat.Owner.GetBelow<InputField>()!.Text);
        // Typing goes on without another tap and gives "Other", not "PreciousOther".
        _live.App.Type("Other");
        Assert.Equal("Other", _chat.Owner.GetBelow<InputField>()!.Text);
        Assert.Empty(Texts);
    }

    [Fact]
    public void Text_in_composition_can_be_sent_with_the_button()
    {
        _live.App.Tap("CommentInputField");
        // The text is still in composition when the button is tapped; no key has confirmed it.
        _live.App.Compose("네");
        _live.App.Tap("SendComment");
        _live.Until(() => Texts.Contains("네"));
    }

    [Fact]
    public void Right_after_a_comment_the_escape_key_closes_what_is_in_front()
    {
        var presses = 0;
        // Stands for whatever is in front of the chat. If the input field kept the key after
        // sending, this target would count no press.
        new SceneObject("Panel").Add<BackKeyTarget>().Presses.Subscribe(_ => presses++);
        Write("Hello");
        _live.App.Press(Key.Escape);
        _live.App.Seconds(1);
        Assert.Equal(1, presses);
    }

    /// <summary>
    /// The last column is half the time after which comments have faded. For 3, they are fully
    /// visible at 3 seconds and gone at 7.
    /// </summary>
    [Theory]
    [InlineData(ChatUIType.WorldMode, false, 3)]
    [InlineData(ChatUIType.TopMode, false, 10)]
    [InlineData(ChatUIType.TopMode, true, 30)]
    public void Old_comments_fade_where_they_cover_something_and_a_new_one_shows_them_again(ChatUIType mode, bool hasClues, float halfOfDelay)
    {
        _chat.HasClues = hasClues;
        _chat.SetMode(mode);
        var lines = _chat.Owner.Find("Comments")!.Find("CommentScroll")!.Require<CanvasGroup>();
        _live.App.Seconds(halfOfDelay);
        Assert.Equal(1, lines.Alpha);
        // Setting the same mode again must not restart the delay. If it did, only 4 of about 6
        // seconds would have passed at the next check in the first case.
        _chat.SetMode(mode);
        _live.App.Seconds(halfOfDelay + 1);
        Assert.Equal(0, lines.Alpha);
        Say(_live.RepositoryOf("ben"), "Look!");
        _live.Until(() => lines.Alpha == 1);
    }

    [Theory]
    [InlineData(ChatUIType.BottomMode, ChatUIType.WorldMode)]
    [InlineData(ChatUIType.WorldMode, ChatUIType.BottomMode)]
    [InlineData(ChatUIType.WorldMode, ChatUIType.RoomMode)]
    public void Old_comments_stay_behind_when_the_place_changes_until_the_user_writes(ChatUIType from, ChatUIType to)
    {
        _chat.SetMode(from);
        Say(_live.RepositoryOf("ben"), "Old");
        _live.Until(() => Texts.Any());
        // Long enough for "Old" to count as old when the place changes; a comment only 20 seconds
        // old would still be shown.
        _live.App.Seconds(70);
        _chat.SetMode(to);
        Say(_live.RepositoryOf("ben"), "New");
        _live.Until(() => Texts.Count() == 2);
        _live.App.Seconds(1);
        // The old line still exists as a cell, so it is judged by IsDrawn and not by its absence
        // from the list.
        Assert.Equal([false, true], Lines.TakeLast(2).Select(static line => line.IsDrawn));
        // A tap there is meant for the stage.
        var touches = 0;
        // Taken before the tap, since the watch must be on the line that is no longer drawn.
        var left = Lines.ElementAt(^2);
        using var touching = left.Owner.Watch(PointerAction.Press).Subscribe(_ => touches++);
        _live.App.Tap(left.Owner.Find("Bubble")!.Rect.OnScreen().Center);
        Assert.Equal(0, touches);

        _live.App.Tap("CommentInputField");
        _live.App.Type("A");
        // Gives the view a few frames to react to the input before the line is looked at again.
        _live.App.Frames(3);
        Assert.True(Lines.ElementAt(^2).IsDrawn);
    }

    [Fact]
    public void Whoever_comes_back_from_a_world_reads_what_was_said_shortly_before()
    {
        _chat.SetMode(ChatUIType.WorldMode);
        Say(_live.RepositoryOf("ben"), "Let's go");
        _live.Until(() => Texts.Any());
        // In a world, comments fade within 7 seconds, so this one is out of sight before the user
        // returns. It must come back because it is still recent.
        _live.App.Seconds(20);
        _chat.SetMode(ChatUIType.BottomMode);
        _live.App.Seconds(1);
        Assert.True(Lines.Last() is { IsDrawn: true });
    }

    [Fact]
    public void Comments_stay_while_nothing_is_played()
    {
        Say(_live.RepositoryOf("ben"), "Look!");
        _live.Until(() => Texts.Contains("Look!"));
        // No mode has been set here, so none of the fading delays applies.
        _live.App.Seconds(300);
        Assert.Equal(1, _chat.Owner.Find("CommentScroll")!.Require<CanvasGroup>().Alpha);
    }

    [Theory]
    [InlineData(ChatUIType.RoomMode, 50)]
    [InlineData(ChatUIType.WorldMode, 2)]
    public void Whoever_walks_reads_five_comments_at_once_and_in_a_room_they_stay_longer(ChatUIType mode, float seconds)
    {
        _chat.SetMode(mode);
        for (var number = 0; number < 6; number++)
            Say(_live.RepositoryOf($"fan{number}"), $"Comment {number}");
        _live.Until(() => Texts.Count() == 6);
        _live.App.Seconds(seconds);
        Assert.Equal(1, _chat.Owner.Find("CommentScroll")!.Require<CanvasGroup>().Alpha);
        // Six comments are sent, and the newest five must all be drawn at the same time. The
        // list's alpha alone would not show this, as single lines can be hidden while it is 1.
        Assert.All(Lines.TakeLast(5), static line => Assert.True(line.IsDrawn));
    }

    [Fact]
    public void In_a_room_old_gifts_leave_people_free_though_new_lines_come_until_the_user_writes()
    {
        _chat.SetMode(ChatUIType.RoomMode);
        var gift = new ChatGiftDetail { Id = 4, Comment = "sent: Donut" };
        // Goes straight to the view, so the gift needs no server and its age starts here.
        _chat.AddComment(
            new ChatReceiveData
            {
                ContentType = ChatContentType.Gift,
                CommentId = "gift",
                GiftDetail = gift,
            }
        );
        var line = Lines.Last();
        _live.App.Seconds(50);
        Assert.True(line.IsDrawn);
        Say(_live.RepositoryOf("ben"), "New");
        _live.Until(() => Texts.Contains("New"));
        // The gift is now more than 65 seconds old and "New" about 15. Each line keeps its own
        // age: the arrival of a new one does not renew the gift's time.
        _live.App.Seconds(15);
        Assert.Equal([false, true], Lines.TakeLast(2).Select(static line => line.IsDrawn));
        _live.App.Tap("CommentInputField");
        _live.App.Frames(3);
        Assert.True(line.IsDrawn);
    }

    [Fact]
    public void The_owner_is_told_that_people_will_come_until_somebody_has()
    {
        // The greeting is the only line until someone enters.
        Assert.Equal(ChatContentType.System, Lines.Single().Data.ContentType);
        var url = _live.Get<LiveService>().OnAirMedia!.GetCommentServerEndPointUrl();
        _live.Watch("ben").Get<ChatService>().StartChat(1, url);
        _live.Until(() => Lines.Any(static line => line.Data.ContentType == ChatContentType.Enter));
        _live.App.Frames();
        // Single also proves that the greeting has been removed, not just followed by the entry.
        Assert.Equal(ChatContentType.Enter, Lines.Single().Data.ContentType);
    }

    [Fact]
    public void The_list_follows_new_comments_unless_the_user_has_scrolled_up()
    {
        // Who is not connected yet will get only the latest comments.
        Say(_live.RepositoryOf("ben"), "Hi");
        _live.Until(() => Texts.Contains("Hi"));
        Flood(firstPerson: 0);
        var end = LowerEdgeOf(Lines.Last());
        // Kept as a fixed point on the screen for both drags, though other lines will lie there by
        // then.
        var bubble = Lines.ElementAt(^2).Owner.Find("Bubble")!.Rect.OnScreen().Center;
        // Screen Y grows upwards, so this pulls the content down and brings older comments into
        // view.
        _live.App.Drag(bubble, bubble - new Vector2(0, 150));
        _live.App.Seconds(6); // until the list has come to rest
        // Near the end of the first 150 comments, so that this line survives when the second flood
        // pushes out the oldest ones.
        var read = Lines.ElementAt(145);
        var position = LowerEdgeOf(read);

        Flood(firstPerson: 30);
        // More than 300 comments have been said by now, so the upper bound shows that old ones are
        // trimmed.
        Assert.InRange(Texts.Count(), 100, 200);
        // Lines are added below and removed above, yet the one being read must not move.
        Assert.Equal(position, LowerEdgeOf(read), 0.1f);

        _live.App.Tap("JumpToLatestButton");
        _live.App.Seconds(2);
        Assert.Equal(end, LowerEdgeOf(Lines.Last()), 0.1f);
        Assert.False(_chat.Owner.Find("JumpToLatestButton")!.Active);

        _live.App.Drag(bubble, bubble - new Vector2(0, 150));
        _live.App.Seconds(6);
        // The user's own comment takes the list back to its end even though they have scrolled up;
        // other people's comments do not.
        Write("Mine");
        _live.Until(() => Texts.Contains("Mine"));
        _live.App.Seconds(2);
        Assert.Equal(end, LowerEdgeOf(Lines.Last()), 0.1f);
    }

    [Fact]
    public void Writing_during_a_game_keeps_the_comments_off_its_buttons()
    {
        var lines = _chat.Owner.Find("Comments")!.Rect;
        var usual = lines.OnScreen();
        _chat.SetMode(ChatUIType.TopMode);
        _live.App.Tap("CommentInputField");
        _live.App.Type("A clue");
        _live.App.Frames(3);
        // The lower edge has to be above the former upper edge, so the list has left its usual
        // area completely.
        Assert.True(lines.OnScreen().Y > usual.Max.Y);
    }

    [Fact]
    public void Tapping_a_comment_keeps_the_newest_in_view_even_in_less_space()
    {
        for (var number = 0; number < 8; number++)
            Say(_live.RepositoryOf($"fan{number}"), $"Comment {number}");
        _live.Until(() => Texts.Count() == 8);
        _live.App.Seconds(2);
        var line = Lines.Last().Owner.Find("Bubble")!.Rect.OnScreen().Center;
        // Started first because the drag runs the app's time: the four comments are meant to
        // arrive 0.1 seconds later, while the finger is still down.
        SayInAMomentAsync().Forget();
        // A drag that ends where it began is a tap that lasts for a while.
        _live.App.Drag(line, line);

        _chat.SetMode(ChatUIType.TopMode);
        _live.App.Seconds(2);
        Say(_live.RepositoryOf("ben"), "Newest");
        _live.Until(() => Texts.Last() == "Newest");
        _live.App.Seconds(2);

        var list = _chat.Owner.Find("CommentScroll")!.Rect.OnScreen();
        Assert.Equal(list.Y, LowerEdgeOf(Lines.Last()), 12f);
        // A tap during which lines arrive must not count as scrolling up, or the list would stop
        // following and offer the button.
        Assert.False(_chat.Owner.Find("JumpToLatestButton")!.Active);

        async Task SayInAMomentAsync()
        {
            // Copies of a real comment, each with its own id so that it is a separate one.
            var said = Lines.Last().Data;
            await App.Frame.Delay(0.1f);
            for (var number = 0; number < 4; number++)
                _chat.AddComment(said with { CommentId = $"during the tap {number}" });
        }
    }

    [Fact]
    public void Who_opens_the_closet_reads_the_newest_comment_not_a_long_one_that_they_have_opened_before()
    {
        _chat.SetMode(ChatUIType.TopMode);
        Say(_live.RepositoryOf("ben"), string.Join(' ', Enumerable.Repeat("I like what you wear.", 8)));
        _live.Until(() => Texts.Any());
        _live.App.Seconds(1);
        _live.App.Tap(Lines.Last().Owner.Find("Bubble")!.Rect.OnScreen().Center);
        _live.App.Seconds(1);
        // The line has this target only while it is opened, which proves that the tap worked and
        // the rest of the test means something.
        Assert.True(Lines.Last().Owner.Get<BackKeyTarget>() != null);

        _chat.SetMode(ChatUIType.DressingMode);
        Say(_live.RepositoryOf("fan"), "Newest");
        _live.Until(() => Texts.Last() == "Newest");
        _live.App.Seconds(2);
        // An opened line must not hold the list back: the newest one has to sit at the lower edge,
        // within 12 units.
        Assert.Equal(_chat.Owner.Find("CommentScroll")!.Rect.OnScreen().Y, LowerEdgeOf(Lines.Last()), 12f);
    }

    [Fact]
    public void A_line_that_a_game_has_hidden_ignores_taps_but_can_be_dragged()
    {
        _chat.SetMode(ChatUIType.TopMode);
        for (var number = 0; number < 8; number++)
            Say(_live.RepositoryOf($"fan{number}"), $"Comment {number}");
        _live.Until(() => Texts.Count() == 8);
        _live.App.Seconds(1);
        _chat.HasClues = true;
        _live.App.Seconds(22);
        // Makes sure that the line is hidden before the taps are counted; otherwise the test would
        // tap a visible one.
        Assert.False(Lines.Last().IsDrawn);

        var taps = 0;
        using var tapping = _chat.OnClickChatCell.Subscribe(_ => taps++);
        var bubble = Lines.Last().Owner.Find("Bubble")!.Rect.OnScreen().Center;
        // The hidden line keeps its position, so the tap lands on its bubble but must not be
        // reported as a click.
        _live.App.Tap(bubble);
        _live.App.Seconds(1);
        Assert.Equal(0, taps);
        // The same spot still has to accept a drag, as this is how the user gets the comments
        // back.
        _live.App.Drag(bubble, bubble - new Vector2(0, 60));
        _live.App.Seconds(1);
        Assert.Contains(Lines, static line => line.IsDrawn);
    }

    [Fact]
    public void The_list_stays_in_place_when_notices_are_trimmed_that_a_game_has_hidden()
    {
        _chat.SetMode(ChatUIType.TopMode);
        var notice = new ChatReceiveData { ContentType = ChatContentType.Enter, CommentId = "notice" };
        // Comes first so that it lies above the eight comments, where taking it away could shift
        // them.
        _chat.AddComment(notice);
        for (var number = 0; number < 8; number++)
            _chat.AddComment(
                new ChatReceiveData
                {
                    ContentType = ChatContentType.Viewer,
                    CommentId = $"{number}",
                    Content = "Hello",
                }
            );
        _live.App.Seconds(8);
        var end = LowerEdgeOf(Lines.Last());

        _chat.RemoveComment(notice);
        // One frame is enough for the removal to reach the layout, and a jump that is corrected
        // later would still be noticed.
        _live.App.Frames();
        Assert.Equal(end, LowerEdgeOf(Lines.Last()), 0.1f);
    }

    [Fact]
    public void The_newest_line_stays_in_place_while_a_gift_above_it_shrinks()
    {
        var gift = new ChatGiftDetail
        {
            Id = 15,
            Comment = "sent: Flower stand",
            HighlightPriority = 1,
        };
        _chat.AddComment(
            new ChatReceiveData
            {
                ContentType = ChatContentType.Gift,
                CommentId = "gift",
                GiftDetail = gift,
            }
        );
        _chat.AddComment(
            new ChatReceiveData
            {
                ContentType = ChatContentType.Viewer,
                CommentId = "thanks",
                Content = "Wow!",
            }
        );
        // The gift is still at the height to compare with; it shrinks during the frames that
        // follow.
        _live.App.Seconds(15);
        var line = Lines.Single(static line => line.Data.CommentId == "gift");
        var height = line.Height;
        var end = LowerEdgeOf(Lines.Last());
        // Checked after each frame, because a line that jumps and returns while the gift shrinks
        // would look right at the end.
        for (var frame = 0; frame < 600; frame++)
        {
            _live.App.Frames();
            Assert.Equal(end, LowerEdgeOf(Lines.Last()), 0.1f);
        }
        // Without this the test would also pass if the gift had kept its height and nothing could
        // have moved.
        Assert.True(line.Height < height);
    }

    public void Dispose() => _live.Dispose();

    /// <summary>
    /// Screen Y grows upwards, so the Y of a rectangle is its lower edge.
    /// </summary>
    private static float LowerEdgeOf(ChatCell line) => line.Owner.Rect.OnScreen().Y;

    /// <summary>Thirty people say five things each.</summary>
    private void Flood(int firstPerson)
    {
        var people = Enumerable.Range(firstPerson, 30).Select(number => _live.RepositoryOf($"fan{number}")).ToList();
        var messageCount = 0;
        // Subscribed before anything is sent, since comments may arrive while the requests are
        // still being finished.
        using var hearing = _live.Get<ChatService>().OnAddData.Subscribe(_ => messageCount++);
        _live.App.Finish(
            Task.WhenAll(
                people.SelectMany(person => Enumerable.Range(0, 5).Select(_ => person.LiveCommentAsync("かわいい！ 🎉 So cute!", 1, default)))
            )
        );
        // 30 people with 5 comments each make 150. The count must be hit exactly, so no other
        // comment may arrive meanwhile.
        _live.Until(() => messageCount == 150);
        _live.App.Seconds(2);
    }

    /// <summary>
    /// Posts as another person, past the user interface, and returns when the server has accepted
    /// the comment. It may not be in the chat yet, so callers wait with Until before they look at
    /// the lines.
    /// </summary>
    private void Say(MediaRepository person, string comment) => Assert.True(_live.App.Finish(person.LiveCommentAsync(comment, 1, default)).Ok);

    /// <summary>
    /// Takes the user's own way through the input field and does not wait for the comment to be
    /// sent, so that tests can also watch it fail.
    /// </summary>
    private void Write(string comment)
    {
        _live.App.Tap("CommentInputField");
        _live.App.Type(comment);
        _live.App.Press(Key.Enter);
    }
}
