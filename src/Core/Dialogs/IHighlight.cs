namespace Tesmira.Core;

/// <summary>Highlights a button as the next step, which the Enter key clicks.</summary>
public interface IHighlight
{
    SceneObject Owner { get; }

    bool IsLit { get; }
}
