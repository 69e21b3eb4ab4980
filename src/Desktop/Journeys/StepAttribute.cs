namespace Tesmira.Desktop;

/// <summary>
/// Makes a static method a step of journeys. The words of the line go to its parameters: the journey itself, if it asks for
/// it, numbers, and texts, of which the last takes the rest of the line. Several methods may share a word.
/// </summary>
/// <example><code>[Step("wait")] public static Task Wait(float seconds) => …</code></example>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class StepAttribute(string word) : Attribute
{
    public string Word => word;
}
