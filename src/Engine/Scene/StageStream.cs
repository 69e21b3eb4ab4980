namespace Engine;

/// <summary>Implements <see cref="SceneObject.Each"/>: a component that emits at every occurrence of one stage.</summary>
internal sealed class StageStream(Stage stage, int order) : Component
{
    private readonly Subject<Unit> _ticks = new();

    public Stage Stage => stage;
    public int Order => order;
    public Observable<Unit> Ticks => _ticks;

    internal override int OrderIn(Stage stage) => order;

    internal override void Step(Stage stage) => _ticks.OnNext(Unit.Default);

    protected override void OnDestroy() => _ticks.OnCompleted();
}
