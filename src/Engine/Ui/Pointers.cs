namespace Engine;

/// <summary>Follows every finger and tells elements what it does to them.</summary>
internal sealed class Pointers
{
    /// <summary>True when the finger touched an element.</summary>
    public bool Down(int id, Vector2 position) => false;

    public void Move(int id, Vector2 position) { }

    public void Up(int id, Vector2 position) { }

    public void Cancel(int id) { }

    public void Wheel(Vector2 position, Vector2 turn) { }
}
