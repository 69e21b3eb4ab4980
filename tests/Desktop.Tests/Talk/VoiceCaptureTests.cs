/*
 * Measures sine tones of 800 samples and expects a curve far from linear: a tenth of the full peak
 * already gives 67 percent.
 */
using Tesmira.Desktop;

public class VoiceCaptureTests
{
    [Theory]
    [InlineData(0, 0)]
    [InlineData(0.003f, 0)]
    [InlineData(0.03f, 41)]
    [InlineData(0.1f, 67)]
    [InlineData(1, 100)]
    public void The_loudness_of_a_voice_is_measured_as_people_hear_it(float peak, int percentage)
    {
        var tone = Enumerable.Range(0, 800).Select(i => peak * MathF.Sin(i * 0.1f)).ToArray();
        Assert.Equal(percentage, VoiceCapture.LoudnessOf(tone));
    }
}
