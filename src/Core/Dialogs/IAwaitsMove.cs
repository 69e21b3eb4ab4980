namespace Tesmira.Core;

/// <summary>A game that may wait for this user.</summary>
public interface IAwaitsMove
{
    /// <summary>What the user should press or fill in now; null while it isn't their turn.</summary>
    SceneObject? Move { get; }
}
