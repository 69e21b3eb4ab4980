namespace Tesmira.Features;

/// <summary>Marks the live's menu, and a menu, a dialog or the rules of a game. The live's boards are hidden while one is shown.</summary>
public sealed class ClearsStage : Component;
