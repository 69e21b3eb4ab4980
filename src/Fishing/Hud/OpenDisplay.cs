namespace Tesmira.Fishing;

/// <summary>Gives classes that play something beside the fishing display access to it.</summary>
internal static class OpenDisplay
{
    extension(SynchronizedViewManager views)
    {
        /// <summary>Null while it is not open.</summary>
        public InGameView? InGameView => views.GetView<InGameView>() is { Alive: true } view ? view : null;

        /// <summary>Nothing covers or blurs what plays now.</summary>
        public void ClearTheView()
        {
            views.CloseAllViewRequest();
            VodoCameraEffectUtility.SetCameraEffect(false);
        }
    }
}
