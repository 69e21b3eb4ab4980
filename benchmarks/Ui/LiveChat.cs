/*
 * Fills the app's own chat view with 200 lines, then swaps one line for another at a steady pace.
 * The view comes from a template that the container instantiates, so what it needs is bound before
 * that.
 */
using Tesmira.Core;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>The chat of a live with as many lines as it keeps; every twentieth frame brings a new one.</summary>
public sealed class LiveChat : Benchmark
{
    private ChatUiToolKitLayerView _chat = null!;
    private int _frames;

    public override bool Draws => true;
    public override AppOptions? Options => AppSetup.MakeOptions(typeof(ChatUiToolKitLayerView).Assembly);

    public override void SetUp()
    {
        var container = new Container();
        container.Bind<NetworkImageCacheService>().ToInstance(new NetworkImageCacheService(null!, null!, null!));
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        _chat = container.Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Chat")!, canvas.Owner).Require<ChatUiToolKitLayerView>();
        for (var i = 0; i < 200; i++)
            _chat.AddComment(Line(i));
    }

    public override void BeforeFrame()
    {
        // Acts on the first call and every twentieth after it.
        if (_frames++ % 20 != 0)
            return;
        _chat.RemoveComment(Line(_frames / 20));
        _chat.AddComment(Line(200 + _frames / 20));
    }

    /// <summary>
    /// The same number gives the same id and text, so a line to be removed can be made anew instead
    /// of kept.
    /// </summary>
    private static ChatReceiveData Line(int number) =>
        new()
        {
            CommentId = $"{number}",
            ContentType = ChatContentType.Viewer,
            Nickname = "Hanako",
            Content = $"かわいい！🎉 That is line number {number}, and it needs more than one of the room there is",
        };
}
