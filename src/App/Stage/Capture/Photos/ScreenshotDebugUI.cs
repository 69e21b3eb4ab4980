/*
 * Keeps a developer's list of rendered images. SetTexture passes an image to Record, which puts it
 * on top of the list and into a queue. Keep then destroys the oldest entries beyond the limit.
 */
namespace Tesmira.Features;

/// <summary>For developers: the last images that features have rendered, newest first, once recording is switched on.</summary>
public sealed class ScreenshotDebugUI : DebugPanel
{
    private const int MaxTextureCount = 15;
    private const int BaseImageSize = 280;

    private readonly Queue<(SceneObject Frame, RenderTarget? Copy)> _entries = [];
    /// <summary>
    /// Build sets this and adds the toggle that starts recording, so Record finds it filled.
    /// </summary>
    private SceneObject? _list;
    private bool _enable;
    private bool _enableCopy = true;

    /// <summary>Does nothing unless a developer records.</summary>
    public static void SetTexture(Texture? texture)
    {
        if (texture != null && App.Scene.Get<ScreenshotDebugUI>(inactiveToo: true) is { _enable: true } panel)
            panel.Record(texture);
    }

    protected override void Build()
    {
        Title.Text = Text("show_screen_shot_debug_window");
        Content.AddToggle("EnableToggle", Text("screenshot_record"), _enable, isOn => _enable = isOn);
        Content.AddToggle("EnableCopyToggle", Text("screenshot_copy"), _enableCopy, isOn => _enableCopy = isOn);
        Content.AddButton("debug_log_clear", () => Keep(0));
        _list = Content.AddColumn("Images");
    }

    protected override void OnDestroy() => Keep(0);

    private void Record(Texture texture)
    {
        // Callers may destroy their texture right after handing it over, as the screenshot code
        // does; a copy outlives that.
        var copy = _enableCopy ? new RenderTarget(texture.Width, texture.Height) : null;
        if (copy != null)
            App.Graphics.Draw(texture, copy);
        // An image of 560 by 280 becomes 140 high, and any upright one 280.
        var image = _list!.AddPicture("Image", BaseImageSize * texture.Height / Math.Max(texture.Width, texture.Height));
        image.ShowFitted(copy != null ? copy : texture);
        image.Owner.Parent!.SiblingIndex = 0;
        _entries.Enqueue((image.Owner.Parent, copy));
        Keep(MaxTextureCount);
    }

    private void Keep(int count)
    {
        // The front of the queue is the oldest entry. Its copy is null if the caller's own texture
        // was shown, which stays untouched.
        while (_entries.Count > count && _entries.Dequeue() is var (frame, copy))
        {
            if (frame != null)
                frame.Destroy();
            if (copy != null)
                copy.Destroy();
        }
    }
}
