namespace Tesmira.Features;

/// <summary>Marks a menu, a dialog or the rules of a game. The live's whiteboard, which lies over games, makes way while one is shown.</summary>
public sealed class ClearsWhiteBoard : Component;
