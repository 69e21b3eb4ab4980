namespace Tesmira.Core;

/// <summary>Marks a button as the one step that leads on, which return presses.</summary>
public interface ILamp
{
    SceneObject Owner { get; }

    bool IsLit { get; }
}
