/*
 * Opens the requested video's watch page in the browser, or the site's front page when the view
 * sends no id or an empty one.
 */
namespace Tesmira.Desktop;

/// <summary>On a desktop, videos play in the browser.</summary>
internal sealed class YouTubeView : HostHandler
{
    public override void Install() =>
        On(
            "YouTubeView",
            "Open",
            static viewEvent =>
                Browser.Open(
                    "https://www.youtube.com/" + (viewEvent.Text("videoId") is { Length: > 0 } id ? $"watch?v={Uri.EscapeDataString(id)}" : "")
                )
        );
}
