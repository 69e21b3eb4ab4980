namespace Tesmira.Core;

/// <summary>Marks the ground of a window that shows no stage. What opens over it stands in the middle, as its column does.</summary>
public sealed class PageGround : Component;
