/*
 * Answers comments that open a video, and refuses them from viewers. The general command takes an
 * id as its argument or cuts it out of an address, while the subclasses of the abstract command
 * only supply a word and a fixed id. Accepted comments end in YouTubeService.OpenYouTube, whose
 * result decides whether they are consumed.
 */
namespace Tesmira.Features;

/// <summary>"/youtube", "/youtube ID" or the address of a video opens the host's player for the live's owner.</summary>
public sealed class YoutubeCommentCommand(YouTubeService youTube) : ICommentCommand
{
    private const string WatchPrefix = "https://www.youtube.com/watch?v=";

    public IReadOnlyList<string> AcceptCommandNames { get; } = ["/youtube"];

    /// <summary>
    /// EvaluateUrl cuts off the matched prefix, so an entry must reach exactly to where the id
    /// begins.
    /// </summary>
    public IReadOnlyList<string> AcceptUrlPrefixes { get; } =
    ["https://youtu.be/", "https://www.youtube.com/shorts/", "https://youtube.com/shorts/", "https://www.youtube.com/live/", WatchPrefix];

    public bool Evaluate(string[] args, bool isViewer) =>
        !isViewer
        && args switch
        {
            [_] => youTube.OpenYouTube(),
            [_, var videoId] => youTube.OpenYouTube(videoId),
            _ => false,
        };

    public bool EvaluateUrl(string url, bool isViewer)
    {
        if (isViewer || AcceptUrlPrefixes.FirstOrDefault(prefix => url.StartsWith(prefix, StringComparison.Ordinal)) is not { } prefix)
            return false;
        var rest = url[prefix.Length..];
        // After the watch prefix "abc&t=10" gives "abc"; after the others "abc?t=10" and "abc/"
        // do. Without a separator Split returns the whole rest, so index 0 exists.
        var end =
            prefix == WatchPrefix ? '&'
            : rest.Contains('?') ? '?'
            : '/';
        return youTube.OpenYouTube(rest.Split(end)[0].Trim());
    }
}

/// <summary>A command that opens one particular video.</summary>
public abstract class SpecifiedYoutubeCommentCommand(YouTubeService youTube, string commandName, string videoId) : ICommentCommand
{
    public IReadOnlyList<string> AcceptCommandNames { get; } = [commandName];

    public bool Evaluate(string[] args, bool isViewer) => !isViewer && args.Length == 1 && youTube.OpenYouTube(videoId);
}

// Both videos are films under a free licence.
public sealed class LirraDanceCommentCommand(YouTubeService youTube) : SpecifiedYoutubeCommentCommand(youTube, "/lirradance", "aqz-KE-bpKQ");

public sealed class MetaverseCommentCommand(YouTubeService youTube) : SpecifiedYoutubeCommentCommand(youTube, "/metaverse", "R6MlUcmOul8");
