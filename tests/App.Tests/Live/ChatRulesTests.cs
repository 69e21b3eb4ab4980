/*
 * Checks what a live chat does with incoming text: which comments act as commands, how bans,
 * trimming and resent comments change the log, what is read aloud and how the word filter waits.
 * The command, speech and filter tests start a live or stage with its services and look at return
 * values or at what the host has received. The two log tests need no server: they feed a ChatLog
 * directly and follow its Added and Removed events.
 */
namespace Tesmira.Features;

public class ChatRulesTests
{
    /// <summary>
    /// A null in the last column means that the host hears nothing at all. "/YouTube" differs from
    /// a known command only in case: it is not consumed, yet the host gets a notification, whereas
    /// "/unknown" from a viewer passes silently.
    /// </summary>
    [Theory]
    [InlineData("/youtube", false, "YouTubeView/Open")]
    [InlineData("/youtube  a-b_c", false, "YouTubeView/Open a-b_c")]
    [InlineData("/lirradance", false, "YouTubeView/Open aqz-KE-bpKQ")]
    [InlineData("https://youtu.be/abc?t=1", false, "YouTubeView/Open abc")]
    [InlineData("https://www.youtube.com/watch?v=abc&t=1", false, "YouTubeView/Open abc")]
    [InlineData("/YouTube", false, "StreamerCommentCommand/Notify /YouTube")]
    [InlineData("/unknown", true, null)]
    [InlineData("/youtube", true, null)]
    [InlineData("/image a.png", true, null)]
    [InlineData("/youtube a&b", false, null)]
    [InlineData(" /youtube", false, null)]
    [InlineData("https://youtu.be/abc/d?t=1", false, null)]
    [InlineData("https://youtu.be/abc look", false, null)]
    public void Only_an_exact_command_or_link_of_the_streamer_opens_the_YouTube_view(string comment, bool isViewer, string? told)
    {
        using var live = new TestLive();
        // Starting the live may already have sent messages, and the check below takes the first
        // one received.
        live.Host.Received.Clear();
        var isConsumed = live.Get<CommentCommandService>().EvaluateCommand(comment, isViewer);
        Assert.Equal((told?.StartsWith("YouTubeView") == true, told), (isConsumed, live.Host.Received.FirstOrDefault()));
        // The "comment_command" entry has to appear exactly when the comment was consumed, so a
        // mere notification must not produce it.
        Assert.Equal(isConsumed, live.Host.Received.Any(heard => heard.Contains("comment_command")));
    }

    [Fact]
    public void A_look_command_takes_exactly_one_valid_argument()
    {
        using var stage = new TestStage();
        string[] comments =
        [
            "/look 1",
            "/slot 1",
            "/avatar backup",
            "/look 0",
            "/look 101",
            "/look 1 2",
            "/look up",
            "/avatar",
            "/avatar backup now",
        ];
        var commands = stage.View.Get<CommentCommandService>();
        // The three valid commands have to stay at the head of the array, because the expected
        // result is its first three entries. They work for viewers too, unlike "/youtube".
        Assert.Equal(comments[..3], comments.Where(comment => commands.EvaluateCommand(comment, isViewer: true)).ToArray());
    }

    [Theory]
    [InlineData(true, "For moderators", 4)]
    [InlineData(false, "For all", 3)]
    public void A_ban_hides_a_viewers_comments_and_has_its_own_message_for_moderators(bool isModerator, string words, int shown)
    {
        var log = new ChatLog(() => isModerator);
        var added = 0;
        // Counts additions only, so the number does not drop when a ban hides a comment.
        log.Added.Subscribe(_ => added++);
        string[] frames =
        [
            """{"content_type":1,"pumlo_id":"troll","content":"Boo","gift_detail":null}""",
            """{"content_type":0,"pumlo_id":"troll","content":"Stays"}""",
            """{"content_type":1,"content":"Nameless","nickname":null,"icon_url":null}""",
            """{"content_type":1,"content":"cut""",
            """{"content_type":13}""",
            """{"content_type":102,"content":"For all","comment_operation":{"target_pumlo_id":"troll","operator_message":"For moderators"}}""",
            """{"content_type":102,"content":"For all","comment_operation":{"target_pumlo_id":"troll","operator_message":"For moderators"}}""",
        ];
        // The frame that is cut off in the middle of its JSON must not stop the others: Read gives
        // null for what it can't use, and OfType drops nulls.
        foreach (var data in frames.Select(ChatReceiveData.Read).OfType<ChatReceiveData>())
            log.Receive(data);
        // "Stays" has the same sender as "Boo" but content_type 0, and the ban leaves it in place.
        // The first message now carries the words of the ban, which depend on whether the reader
        // is a moderator.
        Assert.Equal((words, "Stays", shown, true), (log.Messages[0].Content, log.Messages[1].Content, added, log.IsBanned("troll")));

        // A device that has reconnected has received the ban twice.
        log.Receive(ChatReceiveData.Read("""{"content_type":103,"comment_operation":{"target_pumlo_id":"troll"}}""")!);
        // One lifting is enough after two bans, so bans are not counted up.
        Assert.False(log.IsBanned("troll"));
    }

    [Fact]
    public void Gifts_do_not_push_comments_out_of_the_chat_and_removed_comments_do_not_return()
    {
        var log = new ChatLog(static () => true);
        List<string> shown = [];
        // This list is built from the events alone, as a view would do it, so a missing or
        // repeated event shows up here.
        log.Added.Subscribe(data => shown.Add(data.CommentId));
        log.Removed.Subscribe(data => shown.Remove(data.CommentId));
        var minute = 0;
        var comment = Say("first");
        log.Receive(comment);
        for (var i = 0; i < 300; i++)
            log.Receive(Say($"star {i}") with { ContentType = ChatContentType.Gift, GiftDetail = new(3, "Star", 1, "sent a star") });
        Assert.Contains("first", shown);

        // Entries do count against the limit, unlike the 300 gifts before: "first" and 200
        // greetings make 201 lines, which is enough to push it out.
        for (var i = 0; i < 200; i++)
            log.Receive(Say($"greeting {i}") with { ContentType = ChatContentType.Enter });
        Assert.DoesNotContain("first", shown);

        // A new connection brings the latest comments again.
        log.Receive(comment with { IsResent = true });
        log.Receive(Say("missed") with { IsResent = true });
        // Had "first" been let in again, it would stand between these two.
        Assert.Equal(("greeting 199", "missed"), (shown[^2], shown[^1]));

        // Each call is one minute later than the last. The hour is formatted before the increment,
        // so minute 75 gives 01:15, and the 502 calls end at 08:21 on the same day.
        ChatReceiveData Say(string id) =>
            new()
            {
                CommentId = id,
                PumloId = "ben",
                ContentType = ChatContentType.Viewer,
                Content = id,
                CreatedAt = $"2030-01-01T{minute / 60:00}:{minute++ % 60:00}",
            };
    }

    [Fact]
    public void Only_what_viewers_say_after_the_start_is_read_aloud()
    {
        using var live = new TestLive();
        live.Start("Hello");
        live.Get<Preference>().SetBool(PreferenceKey.LiveSettingTextToSpeech, true);
        var ben = live.RepositoryOf("ben");
        var chat = live.Get<ChatService>();
        live.App.Finish(ben.LiveCommentAsync("Before", 1, default));
        chat.StartChat(1, live.State.OnAirMedia!.GetCommentServerEndPointUrl());
        // What is said before the chat is connected arrives as old comments do, and a clock that was set back makes it too old.
        live.Until(() => chat.ReceiveDataCollection.Count == 1);
        // The user's own comment arrives in the chat like the others but must not be spoken.
        live.App.Finish(chat.SendChatMessageAsync("My own", default));
        live.App.Finish(ben.LiveCommentAsync("After", 1, default));
        live.ServerCommand("clock -1h");
        live.App.Finish(ben.LiveCommentAsync("After the clock was set back", 1, default));
        // The four are "Before", "My own" and the two that follow. Waiting for all of them ensures
        // that the silent ones have arrived before the spoken ones are compared.
        live.Until(() => chat.ReceiveDataCollection.Count == 4);
        Assert.Equal(
            ["Comment/Speech After", "Comment/Speech After the clock was set back"],
            live.Host.Received.Where(heard => heard.StartsWith("Comment/"))
        );
    }

    [Fact]
    public void No_comment_is_published_before_the_word_filter_has_loaded()
    {
        using var live = new TestLive();
        live.ServerCommand("fault moderation/=500");
        var masked = live.Get<ModerationService>().ReplaceNGWordAsync("slut", default);
        live.App.Seconds(10);
        // With the filter unavailable the call stays pending; it neither fails nor hands back the
        // unmasked text.
        Assert.False(masked.IsCompleted);

        live.ServerCommand("well");
        // The same task completes once the server answers again, so the caller need not retry. The
        // mask has one asterisk for each of the four letters.
        Assert.Equal("****", live.App.Finish(masked));
    }
}
