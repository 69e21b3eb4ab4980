using System.Diagnostics;
using System.Text.RegularExpressions;

namespace Tesmira.Desktop;

/// <summary>Steps that act as the user's streaming software.</summary>
internal static partial class VideoSteps
{
    /// <summary>Streams a test card and a tone, with the server address and key that the dialog shows, until the live is over.</summary>
    [Step("send-video")]
    public static async Task SendVideo(Journey journey)
    {
        var address = await journey.UntilAsync(static () =>
        {
            var text = AppDriver.FindVisible("SubText").Require<TextGraphic>().Text;
            return AddressAndKey().Match(text) is { Success: true } match
                ? $"{match.Groups[1]}/{match.Groups[2]}"
                : throw new InvalidOperationException($"'{text}' names no server and key.");
        });
        const string Card = "-re -f lavfi -i testsrc2=size=360x640:rate=15 -re -f lavfi -i sine";
        const string Coding = "-pix_fmt yuv420p -c:v libx264 -preset ultrafast -g 30 -c:a aac -f flv";
        using var software = Process.Start("ffmpeg", $"-v quiet -nostdin {Card} {Coding} {address}");
    }

    [GeneratedRegex(@"(rtmp://\S+)[^/]*?\b([0-9a-f]{32})\b", RegexOptions.Singleline)]
    private static partial Regex AddressAndKey();
}
