using System.ComponentModel;
using System.Diagnostics;

namespace Tesmira.Desktop;

/// <summary>Reads comments aloud with the system's voice, one after the other. If too many are waiting, the oldest are skipped.</summary>
internal sealed class CommentSpeech : HostHandler
{
    private const int MaxQueued = 5;
    private readonly Queue<string> _queue = [];
    private bool _isSpeaking;
    private bool _hasNoVoice;

    /// <summary>The text-to-speech program. It reads the text from its standard input, so that a comment is never part of a command line.</summary>
    public static ProcessStartInfo Voice(string language) =>
        new(
            OperatingSystem.IsMacOS() ? "say" : "espeak-ng",
            // "-b 1" says that the text is UTF-8.
            OperatingSystem.IsMacOS()
                ? []
                : ["-b", "1", "-v", language == "zh-Hant" ? "cmn" : language.ToLowerInvariant()]
        )
        {
            RedirectStandardInput = true,
        };

    public override void Install()
    {
        On("Comment", "Speech", viewEvent => SpeakAsync(viewEvent.Text("comment")));
        On("ClientRenderingStreamer", "Finish", _ => _queue.Clear());
    }

    private async Task SpeakAsync(string comment)
    {
        _queue.EnqueueWithLimit(comment, MaxQueued);
        if (_isSpeaking || _hasNoVoice)
            return;
        _isSpeaking = true;
        try
        {
            while (_queue.TryDequeue(out var next))
            {
                using var voice = Process.Start(Voice(Localizer.GetLanguageString()))!;
                await voice.StandardInput.WriteLineAsync(next);
                voice.StandardInput.Close();
                await voice.WaitForExitAsync(Lifetime);
            }
        }
        catch (Exception error) when (error is Win32Exception or IOException)
        {
            _hasNoVoice = true;
            Host.ShowToast(Localizer.GetString(Label.HostNoVoice));
            App.Log.Info($"Comments are not read aloud: {error.Message}");
        }
        finally
        {
            _isSpeaking = false;
        }
    }
}
