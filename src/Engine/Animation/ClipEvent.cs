namespace Engine;

/// <summary>
/// Marks a method that a clip may call at a point in time, by its name, on a component of the player's object. It has no
/// parameter, or one that is a text or a number.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ClipEventAttribute : Attribute;

/// <summary>A call that a clip makes when it passes the time.</summary>
internal sealed record ClipEvent(float Time, string Method, string Value = "");
