namespace Tesmira.Worlds;

/// <summary>A gate, or a plate to step on: a tap on its trigger leads the user's avatar there.</summary>
public sealed class WalkTarget : Component;
