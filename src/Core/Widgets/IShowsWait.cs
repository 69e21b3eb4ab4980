namespace Tesmira.Core;

/// <summary>A component that shows that something is loading.</summary>
public interface IShowsWait
{
    SceneObject Owner { get; }
}
