namespace Engine;

/// <summary>What changed since the last step: the movement of the centre in pixels, the scale as a factor, the rotation in degrees.</summary>
public readonly record struct TransformStep(int TouchCount, Vector2 Center, Vector2 Movement, float Scale, float Angle);
