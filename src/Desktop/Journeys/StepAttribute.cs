namespace Tesmira.Desktop;

/// <summary>
/// Makes a static method a step of journeys. The words of the line become its arguments, numbers or texts; the last parameter
/// takes the rest of the line. A <see cref="Journey"/> parameter receives the journey itself. Several methods may share a word.
/// </summary>
/// <example><code>[Step("wait")] public static Task Wait(float seconds) => …</code></example>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class StepAttribute(string word) : Attribute
{
    public string Word => word;
}
