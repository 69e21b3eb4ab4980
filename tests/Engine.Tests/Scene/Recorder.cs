/// <summary>Writes down each step of its life, with its object's name.</summary>
public sealed class Recorder : Component
{
    public List<string> Told { get; set; } = [];
    public Action<string>? Then { get; set; }

    protected override void OnCreate() => Tell("create");

    protected override void OnEnable() => Tell("enable");

    protected override void OnStart() => Tell("start");

    protected override void OnUpdate() => Tell("update");

    protected override void OnLate() => Tell("late");

    protected override void OnDisable() => Tell("disable");

    protected override void OnDestroy() => Tell("destroy");

    private void Tell(string step)
    {
        Told.Add($"{Name} {step}");
        Then?.Invoke(step);
    }
}
