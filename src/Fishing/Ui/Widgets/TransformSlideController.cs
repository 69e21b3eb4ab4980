/*
 * Keeps the resting X of each element and places it by how many slides it is away from the current
 * one, in widths of this object. Create appends a slide and Add extends one; SlideTo then moves
 * the elements of all slides together, so that one page leaves while another comes in.
 */
namespace Tesmira.Fishing;

/// <summary>Pages groups of elements sideways, each by its own width.</summary>
public sealed class TransformSlideController : Component
{
    public const float DefaultSlideDuration = 0.3f;

    /// <summary>Each slide's elements, with where they stand when it shows.</summary>
    private readonly List<Dictionary<SceneObject, float>> _slides = [];
    private Sequence? _sliding;

    public int CurrentSlideIndex { get; private set; }

    public void Create(SceneObject slide, params SceneObject[] andMore)
    {
        _slides.Add([]);
        Add(_slides.Count - 1, slide, andMore);
    }

    public bool Add(int slideIndex, SceneObject slide, params SceneObject[] andMore)
    {
        if (_slides.ElementAtOrDefault(slideIndex) is not { } elements)
            return false;
        // The filter runs lazily: TryAdd records an element's present X as its resting one just
        // before the body moves it. An element that the slide already has is skipped.
        foreach (var element in andMore.Prepend(slide).Where(element => elements.TryAdd(element, element.Rect.Position.X)))
            element.Rect.Position = PositionOf(element, slideIndex);
        return true;
    }

    public bool Overwrite(int slideIndex, SceneObject slide, params SceneObject[] andMore)
    {
        _slides.ElementAtOrDefault(slideIndex)?.Clear();
        return Add(slideIndex, slide, andMore);
    }

    public bool Remove(int slideIndex) => _slides.ElementAtOrDefault(slideIndex) is { } slide && _slides.Remove(slide);

    public Task NextSlide(float duration = DefaultSlideDuration) => SlideTo(CurrentSlideIndex + 1, duration);

    public Task PrevSlide(float duration = DefaultSlideDuration) => SlideTo(CurrentSlideIndex - 1, duration);

    public Task SlideTo(int targetSlideIndex, float duration = DefaultSlideDuration)
    {
        // With three slides, 5 becomes 2 and -1 becomes 0. The inner Max keeps the upper bound
        // from being -1 without slides, at which Clamp would throw.
        var target = Math.Clamp(targetSlideIndex, 0, Math.Max(0, _slides.Count - 1));
        if (_slides.Count == 0 || target == CurrentSlideIndex)
            return Task.CompletedTask;
        _sliding?.Kill();
        // Has to change before the loop, because PositionOf measures from it.
        CurrentSlideIndex = target;
        _sliding = new Sequence();
        foreach (var (index, slide) in _slides.Index())
        foreach (var element in slide.Keys.Where(element => element != null))
            _sliding.Insert(0, element.Rect.MoveTo(PositionOf(element, index), duration));
        return _sliding.BoundTo(this).Finished();
    }

    /// <summary>
    /// With a width of 800 and slide 1 showing, a resting X of 20 gives 820 on slide 2 and -780 on
    /// slide 0.
    /// </summary>
    private Vector2 PositionOf(SceneObject element, int slideIndex) =>
        element.Rect.Position with
        {
            X = _slides[slideIndex][element] + Owner.Rect.Area.Width * (slideIndex - CurrentSlideIndex),
        };
}
