/*
 * Connects a chat log to the overlay's view, fills it with 190 comments and then adds one on every
 * sixth frame. Comments go only into the log; its two streams pass additions and removals on to
 * the view.
 */
using Tesmira.Core;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>The owner's overlay with a full chat, to which every sixth frame adds a comment: ten a second.</summary>
public class LiveOverlay : Benchmark
{
    private readonly ChatLog _log = new(() => true);
    private int _frames;

    public override bool Draws => true;
    public override AppOptions? Options => AppSetup.MakeOptions(typeof(ChatLog).Assembly);

    public override void SetUp()
    {
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        var chat = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Overlay")!.Create(canvas.Owner).GetBelow<ChatUiToolKitLayerView>()!;
        // Subscribed before the first comments, or the view would miss them.
        _log.Added.Subscribe(chat.AddComment);
        _log.Removed.Subscribe(chat.RemoveComment);
        // Negative ids keep these apart from the later ones, which count up from 1.
        for (var i = 1; i <= 190; i++)
            Say(-i);
    }

    public override void BeforeFrame()
    {
        // The count rises before Say reads it, so the comments are numbered 1, 7, 13 and so on.
        if (_frames++ % 6 == 0)
            Say(_frames);
    }

    private void Say(int number) =>
        _log.Receive(
            new()
            {
                CommentId = $"{number}",
                ContentType = ChatContentType.Viewer,
                Nickname = "Hanako",
                Content = $"かわいい！🎉 That is comment {number}",
            }
        );
}

/// <summary>The same while nobody writes.</summary>
public sealed class LiveOverlayAtRest : LiveOverlay
{
    public override void BeforeFrame() { }
}
