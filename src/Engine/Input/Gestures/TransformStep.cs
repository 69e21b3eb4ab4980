namespace Engine;

/// <summary>What changed since the last step: the middle's way in pixels, the spread as a factor, the turn in degrees.</summary>
public readonly record struct TransformStep(int TouchCount, Vector2 Center, Vector2 Movement, float Scale, float Angle);
