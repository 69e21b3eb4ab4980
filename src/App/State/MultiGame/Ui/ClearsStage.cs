namespace Tesmira.Features;

/// <summary>Marks a menu, a dialog or the rules of a game. The live's boards, which lie over games, are hidden while one is shown.</summary>
public sealed class ClearsStage : Component;
