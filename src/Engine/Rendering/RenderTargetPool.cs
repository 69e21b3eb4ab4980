namespace Engine;

/// <summary>Lends render targets for a short time, so that steps which need one in every frame don't create it each time.</summary>
internal sealed class RenderTargetPool
{
    private const int IdleFrames = 60;

    private readonly List<(RenderTarget Target, int Idle)> _free = [];
    private readonly HashSet<RenderTarget> _lent = [];

    public RenderTarget Borrow(int width, int height, int depthBits)
    {
        var target = TakeFree(width, height, depthBits) ?? new RenderTarget(width, height, depthBits);
        _lent.Add(target);
        return target;
    }

    public void Return(RenderTarget target)
    {
        if (!_lent.Remove(target))
            throw new InvalidOperationException("The target was not borrowed, or has been given back already.");
        if (target != null)
            _free.Add((target, 0));
    }

    /// <summary>Once a frame: destroys what nobody has borrowed for a while.</summary>
    public void Trim()
    {
        for (var i = _free.Count - 1; i >= 0; i--)
        {
            var (target, idle) = _free[i];
            if (idle < IdleFrames)
            {
                _free[i] = (target, idle + 1);
                continue;
            }
            _free.RemoveAt(i);
            target.DestroyNow();
        }
    }

    private RenderTarget? TakeFree(int width, int height, int depthBits)
    {
        for (var i = _free.Count - 1; i >= 0; i--)
        {
            var target = _free[i].Target;
            if (target.Width != width || target.Height != height || target.DepthBits != depthBits)
                continue;
            _free.RemoveAt(i);
            return target;
        }
        return null;
    }
}
