namespace Tesmira.Worlds;

/// <summary>All below it is one thing, such as a board with its frame and its page. It makes way for the view as a whole.</summary>
public sealed class WholeThing : Component;
