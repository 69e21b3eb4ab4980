/*
 * Reads camera frames from the standard output of ffmpeg, one PAM image after another. The
 * constructor starts the process with its filters and pipes. TryRead then takes one whole image
 * per call and blocks until it has arrived. Dispose kills the process, which would otherwise loop
 * on.
 */
using System.ComponentModel;
using System.Diagnostics;
using System.Text;

namespace Engine;

/// <summary>A video file in place of a camera. A child process of ffmpeg plays it in real time, in a loop.</summary>
internal sealed class VideoCamera : ICameraSource
{
    private readonly Process _ffmpeg;
    private readonly Stream _output;
    private readonly Task<string> _errors;

    public VideoCamera(string file, int width, int height, int frameRate)
    {
        // Shrinks but never enlarges: for 640 by 480, a film of 1920 by 1080 becomes 640 by 360,
        // and one of 320 by 240 stays as it is.
        var fit = $"fps={frameRate},scale='min(iw,{width})':'min(ih,{height})':force_original_aspect_ratio=decrease";
        string[] input = ["-v", "fatal", "-nostdin", "-threads", "1", "-re", "-stream_loop", "-1", "-i", "file:" + Path.GetFullPath(file)];
        string[] output = ["-filter_threads", "1", "-vf", fit, "-threads", "1", "-pix_fmt", "rgba", "-c:v", "pam", "-f", "image2pipe", "pipe:1"];
        try
        {
            _ffmpeg = Process.Start(
                new ProcessStartInfo("ffmpeg", [.. input, .. output]) { RedirectStandardOutput = true, RedirectStandardError = true }
            )!;
        }
        catch (Win32Exception)
        {
            throw new IOException("Playing a video needs ffmpeg.");
        }
        _output = new BufferedStream(_ffmpeg.StandardOutput.BaseStream);
        // Read from the start, since ffmpeg would stall once the pipe for its errors was full.
        _errors = _ffmpeg.StandardError.ReadToEndAsync();
    }

    /// <summary>A PAM image is some lines of text, followed by its pixels.</summary>
    public bool TryRead(CameraFrame buffer)
    {
        var width = 0;
        var height = 0;
        string line;
        // The size is taken from each header, as it can be smaller than the one asked for.
        while ((line = ReadLine()) != "ENDHDR")
            if (line.StartsWith("WIDTH "))
                width = int.Parse(line[6..]);
            else if (line.StartsWith("HEIGHT "))
                height = int.Parse(line[7..]);
        _output.ReadExactly(buffer.Resize(width, height));
        return true;
    }

    public void Dispose()
    {
        _ffmpeg.Kill();
        _ffmpeg.WaitForExit();
        _output.Dispose();
        _ffmpeg.Dispose();
    }

    private string ReadLine()
    {
        var line = new StringBuilder();
        int letter;
        while ((letter = _output.ReadByte()) != '\n')
        {
            // A negative value means that the output has ended. Result waits until the error pipe
            // closes, so the message is complete.
            if (letter < 0)
                throw new IOException($"ffmpeg cannot play this file as a video. {_errors.Result}".Trim());
            line.Append((char)letter);
        }
        return line.ToString();
    }
}
