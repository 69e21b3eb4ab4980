/*
 * Decides whether scrolled content may pass its ends.
 */
namespace Engine;

public enum ScrollEdge
{
    Free,
    /// <summary>
    /// Stretches under a finger, then springs back.
    /// </summary>
    Elastic,
    /// <summary>
    /// Reaching an end zeroes the velocity.
    /// </summary>
    Clamped,
}
