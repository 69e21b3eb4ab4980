namespace Tesmira.Workshop;

/// <summary>A value that can be changed while looking at the piece.</summary>
internal abstract record Knob(string Name);

internal sealed record NumberKnob(string Name, ReactiveProperty<float> Value, float Min, float Max) : Knob(Name);

internal sealed record SwitchKnob(string Name, ReactiveProperty<bool> Value) : Knob(Name);

internal sealed record ChoiceKnob(string Name, ReactiveProperty<string> Value, IReadOnlyList<string> Choices) : Knob(Name);
