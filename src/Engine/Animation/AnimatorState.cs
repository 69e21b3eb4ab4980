namespace Engine;

/// <summary>Where a layer of an animator is. Time counts repetitions: 2.5 is the middle of the third.</summary>
public readonly record struct AnimatorState(NameHash Name, NameHash Path, float NormalizedTime, float Length, float Speed);
