/// <summary>Writes down each step of its life, with its object's name.</summary>
public sealed class Recorder : Component
{
    /// <summary>
    /// Tests that compare the steps put their shared list here; otherwise each recorder fills its
    /// own.
    /// </summary>
    public List<string> Log { get; set; } = [];
    public Action<string>? OnNext { get; set; }

    protected override void OnCreate() => LogStep("create");

    protected override void OnEnable() => LogStep("enable");

    protected override void OnStart() => LogStep("start");

    protected override void OnUpdate() => LogStep("update");

    protected override void OnLate() => LogStep("late");

    protected override void OnDisable() => LogStep("disable");

    protected override void OnDestroy() => LogStep("destroy");

    private void LogStep(string step)
    {
        // Written before OnNext runs, so the step is recorded even if the handler throws, and
        // steps the handler causes come after it.
        Log.Add($"{Name} {step}");
        OnNext?.Invoke(step);
    }
}
