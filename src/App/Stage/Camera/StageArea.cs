namespace Tesmira.Features;

/// <summary>Marks the part of the screen that a window leaves to the avatar.</summary>
public sealed class StageArea : Component;
