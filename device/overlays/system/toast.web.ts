export const showSystemToast = () => false
